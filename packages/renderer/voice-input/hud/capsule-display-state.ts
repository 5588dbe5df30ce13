import type { CapsuleVisual, VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'

/** What the capsule shows, kept between snapshots so that it closes from the shape that was seen last. */
export interface CapsuleDisplayState {
  readonly visual: CapsuleVisual
  readonly inCapsuleToastId: number | null
  readonly sessionId: string | null
  readonly sessionKind: VoiceInputSnapshot['sessionKind']
  /** Set by the snapshot that opens the capsule, and only by that one. */
  readonly initialSnapshot: VoiceInputSnapshot | null
  readonly isOpening: boolean
  readonly displayVisual: CapsuleVisual
  readonly displayWaveformTone: CapsuleVisual['waveformTone']
  readonly displayBrainTone: 'muted' | 'highlight'
  readonly lastVisibleWaveformX: number
  readonly lastVisibleBrainX: number
  readonly lastVisibleCancelX: number
}

// After these states a new take reopens the capsule, even if it never visibly closed.
const SETTLED_KINDS: readonly VoiceInputSnapshot['sessionKind'][] = [
  'transcribing',
  'thinking',
  'inserting',
  'submitting',
  'retryable_error',
]

function isOpen(visual: CapsuleVisual, toastId: number | null): boolean {
  return visual.visible || toastId !== null
}

export function createCapsuleDisplayState(snapshot: VoiceInputSnapshot, toastId: number | null): CapsuleDisplayState {
  const { visual } = snapshot.hud
  const isOpening = isOpen(visual, toastId)
  return {
    visual,
    inCapsuleToastId: toastId,
    sessionId: snapshot.sessionId,
    sessionKind: snapshot.sessionKind,
    initialSnapshot: isOpening ? snapshot : null,
    isOpening,
    displayVisual: visual,
    displayWaveformTone: visual.waveformTone,
    displayBrainTone: visual.brainTone === 'highlight' ? 'highlight' : 'muted',
    lastVisibleWaveformX: visual.waveformOffsetX,
    lastVisibleBrainX: visual.brainOffsetX,
    lastVisibleCancelX: visual.cancelOffsetX,
  }
}

function isReopened(last: CapsuleDisplayState, { hud: { visual }, sessionId }: VoiceInputSnapshot): boolean {
  if (!visual.visible || last.inCapsuleToastId !== null) return false
  const isOtherSession = last.sessionId !== null && sessionId !== null && last.sessionId !== sessionId
  return isOtherSession || (SETTLED_KINDS.includes(last.sessionKind) && visual.phase === 'recording')
}

export function updateCapsuleDisplayState(
  last: CapsuleDisplayState,
  snapshot: VoiceInputSnapshot,
  toastId: number | null,
): CapsuleDisplayState {
  const { visual } = snapshot.hud
  const opens = !isOpen(last.visual, last.inCapsuleToastId) && isOpen(visual, toastId)
  const isOpening = opens || isReopened(last, snapshot)
  const showsWaveform = visual.visible && visual.showWaveform
  const brainTone = visual.visible && visual.brainTone !== 'hidden' ? visual.brainTone : null
  return {
    visual,
    inCapsuleToastId: toastId,
    sessionId: snapshot.sessionId,
    sessionKind: snapshot.sessionKind,
    initialSnapshot: isOpening ? snapshot : null,
    isOpening,
    displayVisual: visual.visible ? visual : last.displayVisual,
    displayWaveformTone: showsWaveform ? visual.waveformTone : last.displayWaveformTone,
    displayBrainTone: brainTone ?? last.displayBrainTone,
    lastVisibleWaveformX: showsWaveform ? visual.waveformOffsetX : last.lastVisibleWaveformX,
    lastVisibleBrainX: brainTone !== null ? visual.brainOffsetX : last.lastVisibleBrainX,
    lastVisibleCancelX: visual.visible && visual.showCancel ? visual.cancelOffsetX : last.lastVisibleCancelX,
  }
}

export interface CapsuleOffsets {
  readonly cancel: number
  readonly waveform: number
  readonly brain: number
}

/** The offsets of the parts from the capsule's centre. Hidden parts wait closer to the centre. */
export function resolveCapsuleOffsets(display: CapsuleDisplayState): CapsuleOffsets {
  const { visual, displayVisual, lastVisibleWaveformX, lastVisibleBrainX } = display
  const half = Math.max(16, displayVisual.width / 2 - 18)
  const isBrainShown = visual.visible && visual.brainTone !== 'hidden'
  return {
    cancel: visual.showCancel ? visual.cancelOffsetX : Math.max(-half, visual.cancelOffsetX + 16),
    waveform: visual.showWaveform ? visual.waveformOffsetX : Math.max(-half + 6, Math.min(lastVisibleWaveformX, -10)),
    brain: isBrainShown ? visual.brainOffsetX : Math.min(half, Math.max(16, lastVisibleBrainX - 11)),
  }
}
