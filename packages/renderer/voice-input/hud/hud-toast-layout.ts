import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { isEmptyRecognition } from '../overlay/toast-text'

export type VoiceInputToastSurface = 'in-capsule' | 'companion-bubble' | 'receipt-bubble' | 'alert-bubble'

export function resolveToastSurface(toast: VoiceInputToast): VoiceInputToastSurface {
  if (isEmptyRecognition(toast)) return 'in-capsule'
  switch (toast.kind) {
    case 'compose_unsupported':
    case 'compose_no_instruction':
    case 'compose_not_found':
      return 'in-capsule'
    case 'duration_limit_approaching':
      return 'companion-bubble'
    case 'rewrite_applied':
    case 'duration_limit_delivered':
    case 'duration_limit_rewrite_applied':
    case 'server_askai_submitted':
    case 'server_askai_unconfirmed':
    case 'assistant_mode_on':
    case 'assistant_mode_off':
      return 'receipt-bubble'
    default:
      return 'alert-bubble'
  }
}

export interface HudToastLayout {
  readonly inCapsuleToast: VoiceInputToast | null
  readonly capsuleActive: boolean
  readonly companionBubbleToast: VoiceInputToast | null
  readonly standaloneBubbleToast: VoiceInputToast | null
  readonly activeToolStage: VoiceInputSnapshot['hud']['toolStage']
  readonly showDurationLimitTranscribing: boolean
  readonly showHandsFree: boolean
}

/** One message at a time, and a toast before everything else. */
export function resolveHudToastLayout({ hud, toast }: VoiceInputSnapshot): HudToastLayout {
  const inCapsuleToast = toast !== null && resolveToastSurface(toast) === 'in-capsule' ? toast : null
  const bubbleToast = inCapsuleToast === null ? toast : null
  const capsuleActive = hud.visual.visible || inCapsuleToast !== null
  const hasRoomForStatus = toast === null && hud.visual.visible
  const activeToolStage = hasRoomForStatus ? hud.toolStage : null
  return {
    inCapsuleToast,
    capsuleActive,
    companionBubbleToast: capsuleActive ? bubbleToast : null,
    standaloneBubbleToast: capsuleActive ? null : bubbleToast,
    activeToolStage,
    showDurationLimitTranscribing: hasRoomForStatus && activeToolStage === null && hud.durationLimitTranscribing,
    showHandsFree: hasRoomForStatus && hud.handsFree,
  }
}
