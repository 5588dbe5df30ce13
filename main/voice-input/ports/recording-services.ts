import type { ClientMeta } from '#main/backend-client/client-meta'
import type {
  ServerTranscriptionPolishLevel,
  VoiceInputDictationPostProcessLevel,
} from '#shared/voice-input-domain/dictation-polish-level'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'

/** What a take is recorded from. */
export interface VoiceInputAudioSource {
  readonly kind: 'microphone' | 'ring'
  readonly requiresMicrophonePermission: boolean
  isRunning(): boolean
  startRecording(request: { sessionId: string; collectFinalRecording: boolean }): Promise<void>
  /** Returns the finished recording of a source that makes one itself. */
  stopRecording(sessionId: string): Promise<FinalRecording | undefined>
  cancelRecording?(sessionId: string): Promise<unknown>
}
export type AudioSourceKind = VoiceInputAudioSource['kind']

export interface FinalRecording {
  readonly format: 'm4a'
  readonly data: Uint8Array
}

export interface MicrophoneRecorder extends VoiceInputAudioSource {
  readonly kind: 'microphone'
  setDevice?(name: string | null): void
}

/** Events of the microphone recorder that concern the session. */
export type AudioRecorderEvent =
  | { readonly type: 'audio_chunk'; readonly sessionId: string; readonly data: string; readonly captureReady: boolean }
  | { readonly type: 'error' | 'permission_error'; readonly sessionId?: string }
  | { readonly type: 'status' | 'device_set' | 'recording_started' | 'recording_stopped'; readonly sessionId?: string }

export interface BackendSttConfig {
  readonly provider: 'backend'
  readonly authToken: string
  readonly apiBaseUrl: string
  readonly clientId: string
  readonly language: string
  /** Not merely the application's. */
  readonly isLanguageChosen?: boolean
  readonly polishLevel?: ServerTranscriptionPolishLevel
  readonly getClientMeta?: () => ClientMeta
  readonly maxDurationSeconds?: number
  readonly inputDevice?: 'ring'
}

export type SttConfig =
  | BackendSttConfig
  | {
      readonly provider: 'elevenlabs'
      readonly apiKey: string
      readonly languageCode: string
      readonly modelId?: 'scribe_v1' | 'scribe_v2'
    }
  | { readonly provider: 'qwen'; readonly apiKey: string; readonly language: string; readonly enableItn: true }
  | { readonly provider: 'apple_speech' }

export type RecognitionResult =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'empty' }
  | { readonly kind: 'failed'; readonly error: Error }

/** Measures a ring take from the gesture to the pasted text. */
export interface VoiceInputPerformanceTrace {
  markClipboardWritten(): void
  markPasteComplete(): void
  finish(outcome: 'success' | 'failure' | 'cancelled' | 'skipped', errorCode?: string): void
}

/** The audio of a take that failed, kept so that the user need not speak again. */
export interface CapturedTakeAudio {
  readonly format: 'pcm' | 'm4a'
  readonly data: Uint8Array
  readonly durationMs: number
  readonly source: AudioSourceKind
}

export interface RecordingTakeCallbacks {
  onFailure(code: string, message: string, businessCode?: number | null, cause?: unknown): void
  onMicrophoneBlocked(): void
  onFirstPcm?(): void
  onCaptureReady(): void
  /** Each piece of the take as it comes. */
  onHeard?(chunk: Uint8Array): void
  /** On the monotonic clock; null when the source failed to stop. */
  onRecordingStopped?(stoppedAtMs: number | null): void
  onTranscribeDone(
    text: string,
    trace?: VoiceInputPerformanceTrace,
    appliedPostProcessLevel?: VoiceInputDictationPostProcessLevel,
  ): void
  onSilentComplete?(): void
  /** The user held the key for a while, and the microphone gave not a single sound. */
  onMicrophoneUnheard?(): void
  /** The source is gone in mid-speech. The take still has what was said until then, and waits to be stopped. */
  onSourceLost?(): void
  onDurationWarning?(remainingSeconds: number): void
  onDurationLimitReached?(): void
}

export interface MicrophoneGate {
  isGranted(): boolean
}

/** The options that the session passes to the recording workflow. */
export interface RecordingWorkflowOptions {
  readonly micGate: MicrophoneGate
  getTranscriptionConfig(): Promise<SttConfig | null>
  /** Resolves once it is known whether text is selected, which decides the polish level. */
  whenSelectionSettled(): Promise<void>
  readonly ringStreamingAsrEnabled: boolean
  getPostProcessLevel(): VoiceInputDictationPostProcessLevel
  getMaxDurationSeconds(): number | null
  onSessionDurationLimit(seconds: number): void
  now(): number
}

/** Runs one take at a time, from its first sample to its text, silence or failure. */
export interface RecordingWorkflow {
  start(sessionId: string, source: VoiceInputAudioSource | undefined, callbacks: RecordingTakeCallbacks): void
  stop(drainBudgetMs?: number): void
  cancel(): Promise<void>
  /** Returns true when the level has changed and a new snapshot is due. */
  ingestAudioChunk(base64: string, sourceReady: boolean): boolean
  handleCaptureFailure(sessionId: string, permissionBlocked?: boolean): void
  handleRingCaptureFailure(sessionId: string, code: string, message: string): void
  /** Both times are on the monotonic clock. */
  markRingStart(atMs: number): void
  markRingFinishSignal(atMs: number): void
  /** What the running take has recorded of speech; null for a mere tap. */
  getSpokenAudio(sessionId: string): CapturedTakeAudio | null
  /** Only while `onFailure` runs, and only once. */
  consumeLastFailedAudio(sessionId?: string): CapturedTakeAudio | null
  getAudioLevel(): number
  syncPolishLevel(level: ServerTranscriptionPolishLevel): void
  releaseDictationPolish(): void
  polishDictation(
    sessionId: string,
    level: VoiceInputDictationPostProcessLevel,
  ): Promise<RecognitionResult | { readonly kind: 'cancelled' }>
}

export type CreateRecordingWorkflow = (options: RecordingWorkflowOptions) => RecordingWorkflow

/** The configuration of a provider other than the backend; null without its credentials. */
export type ReadSttConfig = (settings: VoiceInputSettingsSnapshot) => SttConfig | null

/** The language to expect, given the one that the user has chosen; that is empty when there is none. */
export type ResolveLanguage = (chosen: string) => string

export type TranscribeSavedAudio = (
  bytes: Uint8Array,
  format: 'wav' | 'm4a',
  config: SttConfig,
  signal?: AbortSignal,
  durationMs?: number,
) => Promise<RecognitionResult>

/** The longest dictation that the backend accepts, as far as it is known. */
export interface DictationLimitConfig {
  getCachedSeconds(): number | null
  noteSessionLimit(seconds: number): void
  refresh(force?: boolean): Promise<number | null>
}
