import { useRef } from 'react'
import { InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import { voiceToastAskInChatArmed } from '#renderer/messages/voice-input-toasts'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { VoiceInputReturnKeyGlyph } from '../overlay/overlay-glyphs'
import { VoiceInputComposeGlyph } from '../overlay/toast-glyph'
import { toastText } from '../overlay/toast-text'
import { getActivationShortcutLabels } from '../shortcut-labels'
import { hudPresence } from './hud-motion'
import { ToastSurface, type ToastSurfaceCallbacks } from './toast-surface'
import { useNaturalWidth } from './use-natural-width'

export interface InCapsuleToastCallbacks extends ToastSurfaceCallbacks {
  onConfirmHandoff(sessionId: string): void
}

interface InCapsuleToastProps {
  readonly toast: VoiceInputToast
  readonly handoff: VoiceInputSnapshot['unsupportedHandoff']
  readonly callbacks: InCapsuleToastCallbacks
  readonly onWidthChange: (width: number) => void
}

/** A notice that takes the place of the waveform. One of them offers to hand the request to the chat. */
export function InCapsuleToast({ toast, handoff, callbacks, onWidthChange }: InCapsuleToastProps) {
  const reducedMotion = usePrefersReducedMotion()
  const row = useRef<HTMLDivElement>(null)
  const isHandoff = toast.kind === 'compose_unsupported'
  // Whoever holds the chord is heard, too.
  const text = isHandoff && handoff?.shortcutArmed ? voiceToastAskInChatArmed() : toastText(toast)
  const keys = isHandoff ? getActivationShortcutLabels(toast.activationShortcut) : []
  useNaturalWidth(row, `${toast.id} ${text} ${keys}`, onWidthChange)

  return (
    <ToastSurface
      kind="in-capsule"
      offersAction={isHandoff}
      callbacks={callbacks}
      className="flex h-10 items-center rounded-full"
      {...hudPresence('outcome', reducedMotion)}
    >
      <div ref={row} className="flex w-max max-w-150 items-center gap-2 px-3.5 text-row font-medium">
        <VoiceInputComposeGlyph kind={toast.kind} />
        {isHandoff ? (
          <>
            <button
              type="button"
              data-slot="hud-toast-action"
              disabled={handoff?.submitting}
              onClick={() => callbacks.onConfirmHandoff(toast.handoff.sessionId)}
              className="hud-action min-w-0"
            >
              <span className="truncate">{text}</span>
              <InterfaceIconChevronRight className="size-3.5 shrink-0" />
            </button>
            <span className="h-4 w-px shrink-0 bg-hud-line" />
            <kbd className="hud-key" data-armed={handoff?.shortcutArmed || undefined}>
              {keys.join(' ')}
              <VoiceInputReturnKeyGlyph />
              <span className="sr-only">↵</span>
            </kbd>
          </>
        ) : (
          <span className="truncate">{text}</span>
        )}
      </div>
    </ToastSurface>
  )
}
