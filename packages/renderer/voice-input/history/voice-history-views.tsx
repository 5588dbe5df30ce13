import { motion } from 'motion/react'
import { type ReactNode, useEffect, useRef } from 'react'
import { InterfaceIconKeyboard, InterfaceIconOffline } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/voice-input-history'
import { voiceSettingsUnsupportedPlatform } from '#renderer/messages/voice-input-settings'
import { voiceToastHistoryNotRead } from '#renderer/messages/voice-input-toasts'
import { Button } from '#renderer/ui/button'
import { isFocusFree } from '#renderer/ui/focus-return'
import { fadePresence } from '#renderer/ui/motion/presets'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'
import { Skeleton } from '#renderer/ui/skeleton'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { formatActivationShortcut } from '../shortcut-labels'

/** In the middle, where other pages have it: the scroll area around it has no height to fill. */
const FILLS_PAGE = 'min-h-[calc(100dvh-9rem)]'

/** One of the page's views. Without motion one simply takes the other's place. */
export function FadingView({ children }: { children: ReactNode }) {
  const reducedMotion = usePrefersReducedMotion()
  return <motion.div {...(reducedMotion ? {} : fadePresence(false))}>{children}</motion.div>
}

export function VoiceHistoryLoading() {
  return (
    <div aria-busy="true" className="flex flex-col gap-2 pt-4">
      {['w-3/5', 'w-4/5', 'w-2/5'].map((width) => (
        <div key={width} className="rounded-lg bg-card px-4 py-3.5 shadow-card">
          <Skeleton className="h-4 w-24" />
          <Skeleton className={`mt-3 h-4 ${width}`} />
        </div>
      ))}
    </div>
  )
}

interface VoiceHistoryFailureProps {
  /** Whether nothing follows below it. */
  readonly isAlone: boolean
  readonly onReload: () => void
}

export function VoiceHistoryFailure({ isAlone, onReload }: VoiceHistoryFailureProps) {
  return (
    <PageEmptyState
      className={isAlone ? FILLS_PAGE : undefined}
      icon={<InterfaceIconOffline />}
      title={voiceToastHistoryNotRead()}
      action={<RetryButton onClick={onReload} />}
    />
  )
}

/** There is a voice keyboard on macOS only. */
export function VoiceHistoryUnsupported() {
  return (
    <PageEmptyState
      className={FILLS_PAGE}
      icon={<InterfaceIconKeyboard />}
      title={voiceSettingsUnsupportedPlatform()}
    />
  )
}

interface VoiceHistorySetUpProps {
  readonly shortcut: VoiceInputActivationShortcut
  readonly onStartGuide: () => void
  /** The entries that had the focus have been deleted. */
  readonly takesFocus: boolean
}

/** The empty state, which leads to the first dictation. */
export function VoiceHistorySetUp({ shortcut, onStartGuide, takesFocus }: VoiceHistorySetUpProps) {
  const button = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (takesFocus && isFocusFree()) button.current?.focus()
  }, [takesFocus])
  return (
    <PageEmptyState
      className={FILLS_PAGE}
      icon={<InterfaceIconKeyboard />}
      title={m.voiceHistoryEmptyTitle()}
      message={m.voiceHistoryEmptyDescription({ keys: formatActivationShortcut(shortcut) })}
      action={
        <Button ref={button} variant="link" onClick={onStartGuide}>
          {m.voiceHistoryStartGuide()}
        </Button>
      }
    />
  )
}
