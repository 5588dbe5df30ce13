import * as m from '#renderer/messages/voice-input-failures'
import type { VoiceInputHistoryTranscriptionFailure } from '#shared/voice-input-domain/history-entry'

const TEXTS = {
  network: m.voiceFailureNetwork,
  timeout: m.voiceFailureTimeout,
  auth: m.voiceFailureSignedOut,
  credits: m.voiceFailureCredits,
  generic: m.voiceFailureOther,
} as const

/** Why a take has no text, and that it can be tried again. */
export function transcriptionFailureText(
  reason: VoiceInputHistoryTranscriptionFailure['reason'],
  code?: VoiceInputHistoryTranscriptionFailure['code'],
): string {
  // Nothing went wrong: the application ended, or the user signed out.
  return code === 'TRANSCRIPTION_INTERRUPTED' ? m.voiceFailureInterrupted() : TEXTS[reason]()
}
