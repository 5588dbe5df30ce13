import type { ReactNode } from 'react'
import { uiCancel } from '#renderer/messages/ui'
import { VoiceInputBrainGlyph, VoiceInputCloseGlyph } from '../overlay/overlay-glyphs'
import { type CapsuleDisplayState, resolveCapsuleOffsets } from './capsule-display-state'
import { LiveWaveform } from './live-waveform'

interface CapsulePartProps {
  readonly isShown: boolean
  readonly offsetX: number
  readonly className?: string
  readonly children: ReactNode
}

/** Positioned at its offset from the capsule's centre, whatever the capsule's width. */
function CapsulePart({ isShown, offsetX, className = '', children }: CapsulePartProps) {
  return (
    <span
      data-shown={isShown || undefined}
      className={`capsule-part ${className}`}
      style={{ transform: `translateX(${offsetX}px)` }}
    >
      {children}
    </span>
  )
}

interface CapsulePartsProps {
  readonly display: CapsuleDisplayState
  /** False while a notice has taken their place. */
  readonly areShown: boolean
  readonly getAudioLevel: () => number
  readonly onCancel: () => void
  readonly onWantsPointer: (wantsPointer: boolean) => void
}

/** Cancel button, waveform, progress and brain: all are there, and those that are not needed wait near the centre. */
export function CapsuleParts({ display, areShown, getAudioLevel, onCancel, onWantsPointer }: CapsulePartsProps) {
  const { visual, displayWaveformTone, displayBrainTone } = display
  const offsets = resolveCapsuleOffsets(display)
  const canCancel = areShown && visual.showCancel
  const isListening = areShown && visual.showWaveform
  return (
    <>
      <CapsulePart isShown={canCancel} offsetX={offsets.cancel}>
        <button
          type="button"
          data-slot="capsule-cancel"
          tabIndex={canCancel ? 0 : -1}
          aria-label={uiCancel()}
          onClick={onCancel}
          onPointerEnter={() => onWantsPointer(true)}
          onPointerLeave={() => onWantsPointer(false)}
          className="capsule-button"
        >
          <VoiceInputCloseGlyph />
        </button>
      </CapsulePart>
      <CapsulePart
        isShown={isListening}
        offsetX={offsets.waveform}
        className={displayWaveformTone === 'blue' ? 'text-hud-selection' : 'text-hud-foreground'}
      >
        <LiveWaveform isActive={isListening} getAudioLevel={getAudioLevel} />
      </CapsulePart>
      <CapsulePart isShown={areShown && visual.showProgress} offsetX={visual.progressOffsetX}>
        <span className="capsule-track" style={{ width: visual.progressTrackWidth }} />
      </CapsulePart>
      <CapsulePart
        isShown={areShown && visual.brainTone !== 'hidden'}
        offsetX={offsets.brain}
        className={displayBrainTone === 'highlight' ? 'text-hud-foreground' : 'text-white/40'}
      >
        <VoiceInputBrainGlyph className="shrink-0" />
      </CapsulePart>
    </>
  )
}
