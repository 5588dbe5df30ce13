import { useRef } from 'react'
import { InterfaceIconOffline, InterfaceIconRefresh, InterfaceIconSignIn } from '#renderer/icons/interface-icons'
import { StatusIconError } from '#renderer/icons/status-icons'
import { uiClose, uiRetry } from '#renderer/messages/ui'
import type { VoiceInputHistoryTranscriptionFailure } from '#shared/voice-input-domain/history-entry'
import { VoiceInputCloseGlyph } from '../overlay/overlay-glyphs'
import { transcriptionFailureText } from '../transcription-failure-text'
import type { HudCallbacks } from './hud-callbacks'
import { useNaturalWidth } from './use-natural-width'

type FailureReason = VoiceInputHistoryTranscriptionFailure['reason']

function HudFailureGlyph({ reason }: { reason: FailureReason | undefined }) {
  if (reason === 'network') return <InterfaceIconOffline className="size-3.5 shrink-0 text-hud-amber" />
  if (reason === 'auth') return <InterfaceIconSignIn className="size-3.5 shrink-0 text-hud-amber" />
  return <StatusIconError className="size-3.5 shrink-0 text-hud-red" />
}

interface CapsuleErrorProps {
  readonly reason: FailureReason | undefined
  /** False while the capsule closes, when it can no longer be pressed. */
  readonly isOffered: boolean
  readonly onWidthChange: (width: number) => void
  readonly callbacks: Pick<HudCallbacks, 'onRetry' | 'onCloseError'>
}

/** The take has no text, but its audio is kept: try again, or leave it for later. */
export function CapsuleError({ reason = 'generic', isOffered, onWidthChange, callbacks }: CapsuleErrorProps) {
  const row = useRef<HTMLDivElement>(null)
  const text = transcriptionFailureText(reason)
  useNaturalWidth(row, text, onWidthChange)
  const tabIndex = isOffered ? 0 : -1
  return (
    <div
      ref={row}
      className="flex h-10 w-max max-w-150 shrink-0 items-center gap-1.5 ps-3.5 pe-2.5 text-row font-medium"
    >
      <HudFailureGlyph reason={reason} />
      {/* Screen readers hear it as the capsule's status. */}
      <span aria-hidden="true" className="me-1 min-w-0 flex-1 truncate">
        {text}
      </span>
      <button
        type="button"
        data-slot="capsule-error-retry"
        tabIndex={tabIndex}
        aria-label={uiRetry()}
        onClick={callbacks.onRetry}
        className="capsule-button grid size-6 place-items-center bg-white/14 text-hud-foreground"
      >
        <InterfaceIconRefresh className="size-3.75" />
      </button>
      <button
        type="button"
        data-slot="capsule-error-close"
        tabIndex={tabIndex}
        aria-label={uiClose()}
        onClick={callbacks.onCloseError}
        className="capsule-button"
      >
        <VoiceInputCloseGlyph />
      </button>
    </div>
  )
}
