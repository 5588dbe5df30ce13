import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import type { CapsuleVisual, VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'

type HudSnapshot = VoiceInputSnapshot['hud']

/** Compares plain data: records, lists and values. */
export function isSameData(left: unknown, right: unknown): boolean {
  if (Object.is(left, right)) return true
  if (typeof left !== 'object' || typeof right !== 'object' || left === null || right === null) return false
  const [one, other] = [left as Record<string, unknown>, right as Record<string, unknown>]
  for (const key in one) if (!isSameData(one[key], other[key])) return false
  for (const key in other) if (!(key in one)) return false
  return true
}

export function areCapsuleVisualsEqual(left: CapsuleVisual, right: CapsuleVisual): boolean {
  return isSameData(left, right)
}

/** A code that came with the failure makes no difference: every new toast has an id of its own. */
export function areVoiceInputToastsEqual(left: VoiceInputToast | null, right: VoiceInputToast | null): boolean {
  if (left === null || right === null) return left === right
  return isSameData(withoutCodes(left), withoutCodes(right))
}

function withoutCodes(toast: VoiceInputToast): object {
  return { ...toast, code: null, businessCode: null }
}

/** What the capsule does not show (a share of progress, the text so far) makes no difference. */
export function areHudSnapshotsEqual(left: HudSnapshot, right: HudSnapshot): boolean {
  return (
    left.presentationVersion === right.presentationVersion &&
    left.busyFeedbackVersion === right.busyFeedbackVersion &&
    left.visible === right.visible &&
    left.variant === right.variant &&
    left.mode === right.mode &&
    left.showCancel === right.showCancel &&
    left.toolStage === right.toolStage &&
    left.durationLimitTranscribing === right.durationLimitTranscribing &&
    left.handsFree === right.handsFree &&
    isSameData(left.retryableError, right.retryableError) &&
    areCapsuleVisualsEqual(left.visual, right.visual)
  )
}
