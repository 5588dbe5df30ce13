import { useEffect, useRef } from 'react'
import { usePendingComposerSkill, usePendingComposerText } from '#renderer/agent/skills/pending-composer-skill'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { isContentWindowPage } from '#renderer/shell/content-windows/content-window-store'
import { useDraftLeaveGuard } from '#renderer/shell/leave/leave-participants'
import { type AgentConversationState, lastQuestionOf } from '../engine/conversation-state'
import type { AgentSession } from '../surface/use-agent-conversation'
import { AiComposer } from './ai-composer'
import { AskUserInputPanel } from './ask-user-input-panel'
import { useFocusAfterWork } from './composer-focus'
import { modelTier } from './model-tier'
import { type Composer, useComposer } from './use-composer'

/** Unsent text by chat, so that a look at another page does not cost it. Kept in memory only. */
const drafts = new Map<string, string>()

const selectPendingCancel = (state: AgentConversationState) => state.pendingCancel

/** The composer's state for one conversation: key the caller by it. */
export function useConversationComposer({ token, sessionId, conversation }: AgentSession): Composer {
  const key = JSON.stringify([token, conversation.context.noteId ?? sessionId])
  const composer = useComposer(token, { query: drafts.get(key) ?? '' })
  usePendingComposerSkill(composer.setSkill)
  usePendingComposerText((text) => {
    // A question that was begun here earlier stays.
    composer.setText((draft) => (draft.trim() === '' ? text : `${draft.trimEnd()}\n\n${text}`))
  })
  // Drafts live in this page's memory, which a window of their own takes with it when it closes.
  useDraftLeaveGuard(
    isContentWindowPage() ? { dirty: composer.text.trim() !== '', discard: () => composer.setText('') } : null,
  )
  const lastKey = useRef(key)
  useEffect(() => {
    drafts.delete(lastKey.current)
    lastKey.current = key
    if (composer.text !== '') drafts.set(key, composer.text)
  }, [key, composer.text])

  // A question that could not be sent exists only on screen. When the user leaves, it goes back into the composer.
  useEffect(
    () => () => {
      const { messages, notice } = conversation.getSnapshot()
      const question = lastQuestionOf(messages)
      if (notice !== null && question?.isUnsent && !drafts.has(lastKey.current))
        drafts.set(lastKey.current, question.content)
    },
    [conversation],
  )
  return composer
}

interface ConversationComposerProps {
  readonly session: AgentSession
  readonly composer: Composer
  readonly placeholder: string
  readonly disabled?: boolean
  /** The chat is still loading: the user can type, but not send. */
  readonly isLoading: boolean
}

export function ConversationComposer({
  session: { conversation, isBusy },
  composer,
  isLoading,
  ...props
}: ConversationComposerProps) {
  const isStopping = useStoreSelector(conversation, selectPendingCancel)
  useFocusAfterWork(composer.fieldRef, isBusy)

  function submit(): void {
    if (!isLoading) composer.submit(conversation.send)
    composer.focus()
  }

  return (
    <>
      {!props.disabled && (
        <AskUserInputPanel
          conversation={conversation}
          onSubmit={(query) => conversation.send({ query, tier: modelTier.get() })}
        />
      )}
      <AiComposer
        {...props}
        composer={composer}
        isStopping={isStopping}
        onStop={isBusy ? conversation.stop : undefined}
        onSubmit={submit}
      />
    </>
  )
}
