import { AnimatePresence, motion } from 'motion/react'
import { useEffect, useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import * as m from '#renderer/messages/chat'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { type AgentConversationState, isConversationBusy } from '../engine/conversation-state'
import { AiLoadingMark } from './ai-loading-mark'
import { useChatActions } from './chat-actions'

const FLASH_MS = 3600

/** Null while something else shows the state of the turn: a notice, a tool step or an image placeholder. */
function selectPhase(state: AgentConversationState): 'idle' | 'thinking' | 'writing' | null {
  if (!isConversationBusy(state))
    return state.notice === null && state.messages.at(-1)?.role === 'assistant' ? 'idle' : null
  const kind = state.pendingBlocks.at(-1)?.kind
  if (kind === undefined || kind === 'tool-summary' || state.turn.isCompacting) return 'thinking'
  return kind === 'text' ? 'writing' : null
}

const selectLabel = ({ turn }: AgentConversationState) =>
  turn.isCompacting ? m.chatCompacting() : turn.thinkingText.trim()

export function AiLoadingIndicator() {
  const { conversation } = useChatActions()
  const phase = useStoreSelector(conversation, selectPhase)
  const label = useStoreSelector(conversation, selectLabel) || m.chatThinking()
  const reducedMotion = usePrefersReducedMotion()
  const [flash, setFlash] = useState(0)

  useEffect(() => {
    if (flash === 0) return
    const timer = setTimeout(() => setFlash(0), FLASH_MS)
    return () => clearTimeout(timer)
  }, [flash])

  if (phase === null) return null
  const away = (y: number) => (reducedMotion ? { opacity: 0 } : { opacity: 0, y, filter: 'blur(2px)' })
  return (
    <div
      data-slot="ai-loading-indicator"
      data-phase={phase}
      className="ai-step-enter flex h-7 items-center gap-2.5 data-[phase=idle]:-mt-3"
    >
      {/* A press only lights it up, which means nothing to somebody who cannot see it. */}
      <button
        type="button"
        aria-hidden="true"
        tabIndex={-1}
        className="flex rounded-full"
        onClick={() => setFlash(flash + 1)}
      >
        <AiLoadingMark key={flash} active={phase !== 'idle' || flash > 0} size={26} />
      </button>
      {phase === 'thinking' && (
        <AnimatePresence mode="wait" initial={false}>
          <motion.span
            key={label}
            initial={away(6)}
            animate={{ opacity: 1, y: 0, filter: 'blur(0px)' }}
            exit={away(-4)}
            transition={{ duration: 0.15 }}
            className="ai-tool-shimmer truncate text-sm"
          >
            {label}
          </motion.span>
        </AnimatePresence>
      )}
    </div>
  )
}
