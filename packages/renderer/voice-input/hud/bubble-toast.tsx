import type { ReactNode } from 'react'
import { formatChord } from '#renderer/foundation/browser/keyboard-chords'
import { InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import {
  voiceToastOpenChat,
  voiceToastRecordingKept,
  voiceToastRewritten,
  voiceToastTextInserted,
  voiceToastUndo,
} from '#renderer/messages/voice-input-toasts'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import { VoiceInputToastGlyph } from '../overlay/toast-glyph'
import { toastText } from '../overlay/toast-text'
import { hudPresence } from './hud-motion'
import { resolveToastSurface } from './hud-toast-layout'
import { ToastSurface, type ToastSurfaceCallbacks } from './toast-surface'

export interface BubbleToastCallbacks extends ToastSurfaceCallbacks {
  onOpenChat(sessionId: string | undefined): void
}

interface BubbleToastProps {
  readonly toast: VoiceInputToast
  /** Smaller, since the capsule is below it. */
  readonly isCompact: boolean
  readonly callbacks: BubbleToastCallbacks
}

const Divider = () => <span className="h-4 w-px shrink-0 bg-hud-line" />

function UndoHint() {
  return (
    <>
      <kbd className="hud-key" data-armed>
        {formatChord(['mod', 'Z'])}
      </kbd>
      <span className="text-hud-muted">{voiceToastUndo()}</span>
    </>
  )
}

function describeMore(toast: VoiceInputToast, onOpenChat: BubbleToastCallbacks['onOpenChat']): ReactNode {
  switch (toast.kind) {
    case 'rewrite_applied':
      return <UndoHint />
    case 'duration_limit_delivered':
      return voiceToastTextInserted()
    case 'duration_limit_rewrite_applied':
      return (
        <>
          {voiceToastRewritten()}
          <UndoHint />
        </>
      )
    case 'server_askai_submitted':
    case 'server_askai_unconfirmed':
      return (
        <button
          type="button"
          data-slot="hud-toast-action"
          onClick={() => onOpenChat(toast.action.sessionId)}
          className="hud-action"
        >
          {voiceToastOpenChat()}
          <InterfaceIconChevronRight className="size-3.5" />
        </button>
      )
    default:
      return 'isInHistory' in toast ? voiceToastRecordingKept() : null
  }
}

/** A toast in a bubble of its own: above the capsule while that is there, else in its place. */
export function BubbleToast({ toast, isCompact, callbacks }: BubbleToastProps) {
  const reducedMotion = usePrefersReducedMotion()
  const more = describeMore(toast, callbacks.onOpenChat)
  const isCountingDown = toast.kind === 'duration_limit_approaching'
  return (
    <ToastSurface
      kind={isCompact ? 'companion-bubble' : resolveToastSurface(toast)}
      offersAction={'action' in toast}
      callbacks={callbacks}
      className={`hud-cloth hud-bubble ${isCompact ? 'hud-bubble-compact' : ''}`}
      {...hudPresence('bubble', reducedMotion)}
    >
      <VoiceInputToastGlyph kind={toast.kind} />
      <span className={`truncate ${isCountingDown ? 'tabular-nums' : ''} ${isCompact ? 'text-hud-muted' : ''}`}>
        {toastText(toast)}
      </span>
      {more !== null && (
        <>
          <Divider />
          {more}
        </>
      )}
      {isCountingDown && !reducedMotion && <span aria-hidden="true" className="hud-countdown" />}
    </ToastSurface>
  )
}
