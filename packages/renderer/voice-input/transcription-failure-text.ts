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
export function transcriptionFailureText(reason: VoiceInputHistoryTranscriptionFailure['reason']): string {
  return TEXTS[reason]()
}
