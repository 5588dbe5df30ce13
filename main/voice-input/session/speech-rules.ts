import type { VoiceInputHistoryTranscriptionFailure } from '#shared/voice-input-domain/history-entry'
import type { VoiceInputEvent, VoiceInputEventOf } from '#shared/voice-input-domain/session-events'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import type { ComposeFailureCode, ComposeTelemetryContext } from './ask-ai-services'
import type { RecognitionResult, SttConfig } from './recording-services'

/** What the session needs to know about speech providers and their failures. */
export interface SpeechRules {
  /** Null for the backend, whose configuration needs the signed-in user, and without credentials. */
  readSttConfig(settings: VoiceInputSettingsSnapshot): SttConfig | null
  transcribeSavedAudio(
    bytes: Uint8Array,
    format: 'wav' | 'm4a',
    config: SttConfig,
    signal?: AbortSignal,
    durationMs?: number,
  ): Promise<RecognitionResult>
  extractVoiceBusinessCode(error: unknown): number | undefined
  isRetryableTranscriptionFailure(code: string, businessCode: number | null | undefined, cause: unknown): boolean
  classifyHistoryTranscriptionFailure(
    code: string,
    message: string,
    businessCode: number | null | undefined,
    cause: unknown,
    isOnline: boolean,
  ): VoiceInputHistoryTranscriptionFailure
  /** An empty ring recording becomes an empty transcript, everything else a failure. */
  toWorkflowFailureEvent(
    code: string,
    message: string,
    error: unknown,
    context: {
      readonly atMs: number
      readonly isOnline: boolean
      readonly isTranscribing?: boolean
      readonly sessionId?: string
    },
  ): VoiceInputEventOf<'WORKFLOW_FAILED' | 'TRANSCRIBE_DONE'>
  handleComposeWorkflowFailure(
    code: ComposeFailureCode,
    cause: unknown,
    context: {
      readonly atMs: number
      readonly isOnline: boolean
      readonly telemetry?: ComposeTelemetryContext
      readonly sessionId?: string
    },
  ): VoiceInputEvent
}
