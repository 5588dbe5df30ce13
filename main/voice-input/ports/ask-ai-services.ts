import type { ClientMeta } from '#main/backend-client/client-meta'
import type {
  ComposeApplyTarget,
  ComposeResultType,
  VoiceInputComposeToolStage,
} from '#shared/voice-input-domain/compose-request'
import type { VoiceInputHistoryTrigger } from '#shared/voice-input-domain/history-entry'
import type { VoiceInputEvent } from '#shared/voice-input-domain/session-events'

export interface AiQueryRequest {
  readonly intent: 'selection' | 'question'
  readonly query: string
  readonly selectedText?: string
  readonly trigger?: VoiceInputHistoryTrigger
  readonly sessionId?: string
}

export interface ComposeDonePayload {
  readonly body: string
  readonly resultType: ComposeResultType
  readonly apply: ComposeApplyTarget
  readonly runId: string | null
  readonly truncated: boolean
}

export interface ComposeTelemetryContext {
  readonly trigger: VoiceInputHistoryTrigger
  readonly hasSelection: boolean
  readonly instructionLength: number
  readonly selectedTextLength: number
  readonly toolStagesCount: number
  readonly elapsedMs: number
}

export interface AskAiSession {
  readonly apiBaseUrl: string
  readonly authToken: string
  readonly clientId: string | null
}

export type ComposeFailureCode = 'ASK_AI_EMPTY_SELECTION' | 'ASK_AI_AUTH' | 'ASK_AI_EMPTY' | 'ASK_AI_FAILED'

/** Each callback about a request ends with the session id that the request carried. */
export interface AiQueryCallbacks {
  onThinkingStarted(sessionId?: string): void
  onToolStage(toolStage: VoiceInputComposeToolStage, sessionId?: string): void
  onDone(result: ComposeDonePayload, sessionId?: string): void
  onFailure(
    code: ComposeFailureCode,
    cause: unknown,
    telemetry: ComposeTelemetryContext | undefined,
    sessionId?: string,
  ): void
  onSelectionTooLong(sessionId?: string): void
  getClientMeta?(): ClientMeta
  resolveSession(): Promise<AskAiSession | null>
}

/** Asks the assistant; a newer request ends the one before, which then reports nothing. */
export interface AiQueryWorkflow {
  start(request: AiQueryRequest): void
  cancel(): void
}

export type CreateAiQueryWorkflow = (callbacks: AiQueryCallbacks) => AiQueryWorkflow

/** Reports the failure and converts it to a session event. */
export type HandleComposeWorkflowFailure = (
  code: ComposeFailureCode,
  cause: unknown,
  context: {
    readonly atMs: number
    readonly isOnline: boolean
    readonly telemetry?: ComposeTelemetryContext
    readonly sessionId?: string
  },
) => VoiceInputEvent

export interface MainChatSubmissionInput {
  readonly source: 'ring' | 'desktop_handoff'
  readonly apiBaseUrl: string
  readonly authToken: string | null
  readonly clientId: string | null
  readonly clientMeta?: ClientMeta
  readonly query: string
  /** Cancels the question only as long as it is not accepted. */
  readonly signal?: AbortSignal
  readonly isOnline?: () => boolean
}

export type MainChatSettlement =
  | { readonly status: 'accepted'; readonly sessionId: string }
  | { readonly status: 'unconfirmed'; readonly code: string; readonly failureKind: 'network' | 'generic' }
  | {
      readonly status: 'failed'
      readonly code: string
      readonly failureKind: 'network' | 'generic'
      readonly businessCode?: number
      readonly cause?: unknown
    }

/** Neither promise rejects. */
export interface MainChatSubmission {
  readonly settled: Promise<MainChatSettlement>
  readonly completed: Promise<'done' | 'aborted' | 'error' | 'closed'>
}

/** Sends questions to the main chat; accepted ones run on without the session that asked them. */
export interface MainChatSubmissionManager {
  submit(input: MainChatSubmissionInput): MainChatSubmission
  awaitActiveStreams(): Promise<void>
  destroy(): Promise<void>
}

export type CreateMainChatSubmissionManager = () => MainChatSubmissionManager
