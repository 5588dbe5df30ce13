import * as m from '#renderer/messages/voice-input-toasts'
import { API_CODE } from '#shared/backend-api/codes'
import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import { ringDisplayName } from '../ring/ring-view'

const EMPTY_RECOGNITION_CODE = 'RING_AUDIO_EMPTY'

// What the backend says of a failure that has no toast of its own.
const FAILURE_TEXTS = new Map<number, () => string>([
  [API_CODE.audioTooLong, m.voiceToastRecordingTooLong],
  [API_CODE.polishAudioTooLong, m.voiceToastRecordingTooLong],
  [API_CODE.dictationDurationLimit, m.voiceToastRecordingTooLong],
  [API_CODE.noCredits, m.voiceToastNoCredits],
  [API_CODE.signInExpired, m.voiceToastSignInAgain],
  [API_CODE.unauthorized, m.voiceToastSignInAgain],
  [API_CODE.dictationNeedsSignIn, m.voiceToastSignInAgain],
  [API_CODE.recogniserMissing, m.voiceToastNotTranscribed],
  [API_CODE.modelMissing, m.voiceToastModelMissing],
  [API_CODE.modelFailed, m.voiceToastModelFailed],
  [API_CODE.modelUnreachable, m.voiceToastModelUnreachable],
  [API_CODE.modelUnknown, m.voiceToastModelUnknown],
  [API_CODE.modelKeyRefused, m.voiceToastModelKeyRefused],
  [API_CODE.modelLimitReached, m.voiceToastModelLimitReached],
  [API_CODE.modelBrokeOff, m.voiceToastModelFailed],
  [API_CODE.modelAddressWrong, m.voiceToastModelAddressWrong],
  [API_CODE.modelTooLong, m.voiceToastModelTooLong],
])

/** Whether the toast means no more than that nothing was said. */
export function isEmptyRecognition(toast: VoiceInputToast): boolean {
  if (toast.kind === 'empty_recognition') return true
  return (
    toast.kind === 'workflow_error' &&
    (toast.code === EMPTY_RECOGNITION_CODE || toast.businessCode === API_CODE.nothingRecognised)
  )
}

const TEXTS = {
  compose_unsupported: m.voiceToastAskInChat,
  compose_no_instruction: m.voiceToastNoInstruction,
  compose_not_found: m.voiceToastNothingToChange,
  empty_recognition: m.voiceToastNoSpeech,
  rewrite_applied: m.voiceToastRewritten,
  duration_limit_delivered: m.voiceToastLimitReached,
  duration_limit_rewrite_applied: m.voiceToastLimitReached,
  server_askai_submitted: m.voiceToastSentToChat,
  server_askai_unconfirmed: m.voiceToastChatUnconfirmed,
  assistant_mode_on: m.voiceToastAssistantOn,
  assistant_mode_off: m.voiceToastAssistantOff,
  compose_selection_too_long: m.voiceToastSelectionTooLong,
  compose_auth_expired: m.voiceToastSignInForAi,
  compose_unavailable: m.voiceToastAiUnavailable,
  network_unavailable: m.voiceToastNoConnection,
  paste_permission_denied: m.voiceToastTypingNotAllowed,
  surface_interrupted: m.voiceToastInterrupted,
  clipboard_cleanup_failed: m.voiceToastClipboardNotRestored,
  copy_failed: m.voiceToastCopyFailed,
  history_save_failed: m.voiceToastHistoryNotSaved,
  history_read_failed: m.voiceToastHistoryNotRead,
  recording_interrupted: m.voiceToastMicrophoneLost,
  ring_interrupted: m.voiceToastRingInterrupted,
  microphone_missing: m.voiceToastNoMicrophone,
  recording_kept: m.voiceToastRecordingKept,
} as const

/** What a toast says, wherever it is shown. */
export function toastText(toast: VoiceInputToast): string {
  if (isEmptyRecognition(toast)) return m.voiceToastNoSpeech()
  switch (toast.kind) {
    case 'workflow_error':
      return (FAILURE_TEXTS.get(toast.businessCode ?? 0) ?? m.voiceToastFailed)()
    case 'microphone_unheard':
      return toast.microphone === null
        ? m.voiceToastMicrophoneSilent()
        : m.voiceToastNamedMicrophoneSilent({ microphone: toast.microphone })
    case 'other_ring_pressed':
      return m.voiceToastOtherRingInUse({ ring: ringDisplayName({ name: toast.ringInUse }) })
    case 'duration_limit_approaching':
      return m.voiceToastStopsIn({ seconds: toast.remainingSeconds })
    default:
      return TEXTS[toast.kind]()
  }
}
