import { BackendTranscriptionHttpError, ServerAskAiError } from '#main/backend-client/backend-errors'
import { API_CODE } from '#shared/backend-api/codes'
import type { VoiceInputHistoryTranscriptionFailure } from '#shared/voice-input-domain/history-entry'
import type { VoiceInputEventOf } from '#shared/voice-input-domain/session-events'
import { DictationServerError, DictationTransportError } from './dictation-errors'

export type TranscriptionFailureReason =
  | 'server_business_error'
  | 'upload_http_error'
  | 'polish_status_http_error'
  | 'ws_start_timeout'
  | 'ws_drain_timeout'
  | 'ws_finish_timeout'
  | 'ws_closed'
  | 'ws_socket_failed'
  | 'ws_connect_failed'
  | 'ws_transport_failed'
  | 'network_error'
  | 'ws_queue_overflow'
  | 'polish_timeout'
  | 'polish_failed'
  | 'qwen_http_error'
  | 'afconvert_failed'
  | 'speech_helper_failed'
  | 'invalid_response'
  | 'unknown'

export interface ClassifiedTranscriptionFailure {
  readonly reason: TranscriptionFailureReason
  readonly businessCode: number | null
  readonly httpStatus: number | null
  readonly networkCode: string | null
}

const TRANSCRIPTION_NETWORK_ERROR_CODES = [
  'ENOTFOUND',
  'EAI_AGAIN',
  'ECONNREFUSED',
  'ECONNRESET',
  'ETIMEDOUT',
  'ENETUNREACH',
  'EHOSTUNREACH',
  'EPIPE',
  'UND_ERR_CONNECT_TIMEOUT',
  'UND_ERR_HEADERS_TIMEOUT',
  'UND_ERR_BODY_TIMEOUT',
  'UND_ERR_SOCKET',
]

const AUTH_BUSINESS_CODES = new Set<number>([
  API_CODE.signInExpired,
  API_CODE.unauthorized,
  API_CODE.dictationNeedsSignIn,
])

/** The account or the audio itself is refused: the same audio sent in another way would be refused as well. */
const NON_FALLBACK_DICTATION_BUSINESS_CODES = new Set<number>([
  ...AUTH_BUSINESS_CODES,
  API_CODE.audioTooLong,
  API_CODE.accountMissing,
  API_CODE.accountSuspended,
  API_CODE.accountBanned,
  API_CODE.audioFormatUnsupported,
  API_CODE.dictationDurationLimit,
])

const TIMEOUT_FAILURE_REASONS: readonly TranscriptionFailureReason[] = [
  'polish_timeout',
  'ws_start_timeout',
  'ws_drain_timeout',
  'ws_finish_timeout',
]

const NETWORK_FAILURE_REASONS: readonly TranscriptionFailureReason[] = [
  'network_error',
  'ws_connect_failed',
  'ws_socket_failed',
  'ws_closed',
  'ws_transport_failed',
]

const HTTP_BUSINESS_CODES: Record<number, number> = {
  401: API_CODE.signInExpired,
  413: API_CODE.tooLarge,
  429: API_CODE.tooManyRequests,
}

export function extractVoiceBusinessCode(error: unknown): number | undefined {
  if (error instanceof DictationServerError) return error.code ?? undefined
  if (error instanceof ServerAskAiError) return error.businessCode
  if (error instanceof BackendTranscriptionHttpError) return HTTP_BUSINESS_CODES[error.httpStatus]
  if (typeof error !== 'object' || error === null || !('businessCode' in error)) return undefined
  return typeof error.businessCode === 'number' ? error.businessCode : undefined
}

/** The system's or our own name for a failed connection. */
export function extractTransportNetworkCode(error: unknown): string | undefined {
  if (error instanceof DictationTransportError) return error.stage === 'connect' ? 'connect_failed' : undefined
  if (!(error instanceof Error)) return undefined
  const code = readNetworkCode(error) ?? readNetworkCode(error.cause)
  if (code !== undefined) return code
  return error.name === 'TypeError' && /fetch failed|network/i.test(error.message) ? 'network_disconnect' : undefined
}

function readNetworkCode(error: unknown): string | undefined {
  const code = typeof error === 'object' && error !== null && 'code' in error ? error.code : undefined
  return TRANSCRIPTION_NETWORK_ERROR_CODES.find((known) => known === code)
}

export function isTransportNetworkFailure(error: unknown): boolean {
  return extractTransportNetworkCode(error) !== undefined
}

const TRANSPORT_REASONS: readonly [RegExp, TranscriptionFailureReason][] = [
  [/start timed out/i, 'ws_start_timeout'],
  [/audio drain timed out/i, 'ws_drain_timeout'],
  [/finish timed out/i, 'ws_finish_timeout'],
  [/socket closed/i, 'ws_closed'],
  [/socket failed/i, 'ws_socket_failed'],
]

function classifyTransportErrorReason(error: DictationTransportError): TranscriptionFailureReason {
  const known = TRANSPORT_REASONS.find(([pattern]) => pattern.test(error.message))
  return known?.[1] ?? (error.stage === 'connect' ? 'ws_connect_failed' : 'ws_transport_failed')
}

/** For errors without a type of their own; a group in the pattern is the HTTP status. */
const MESSAGE_REASONS: readonly [RegExp, TranscriptionFailureReason][] = [
  [/audio queue exceeded/i, 'ws_queue_overflow'],
  [/Backend polish timeout/i, 'polish_timeout'],
  [/Backend polish failed/i, 'polish_failed'],
  [/Backend polish upload failed \((\d{3})\)/i, 'upload_http_error'],
  [/Polish status request failed \((\d{3})\)/i, 'polish_status_http_error'],
  [/Qwen ASR request failed \((\d{3})\)/i, 'qwen_http_error'],
  [/afconvert exited/i, 'afconvert_failed'],
  [/Speech transcriber/i, 'speech_helper_failed'],
  [/Invalid backend polish|unexpected response format|without a text field/i, 'invalid_response'],
]

/** What exactly went wrong, for the log. */
export function classifyTranscriptionFailure(error: unknown): ClassifiedTranscriptionFailure {
  const businessCode = extractVoiceBusinessCode(error) ?? null
  const networkCode = extractTransportNetworkCode(error) ?? null
  const failure = { reason: 'unknown', businessCode: null, httpStatus: null, networkCode: null } as const

  if (error instanceof DictationServerError) return { ...failure, reason: 'server_business_error', businessCode }
  if (error instanceof BackendTranscriptionHttpError) {
    const reason = error.stage === 'upload' ? 'upload_http_error' : 'polish_status_http_error'
    return { ...failure, reason, businessCode, httpStatus: error.httpStatus }
  }
  if (error instanceof DictationTransportError) {
    return { ...failure, reason: classifyTransportErrorReason(error), networkCode }
  }
  if (networkCode !== null) return { ...failure, reason: 'network_error', networkCode }

  const message = error instanceof Error ? error.message : ''
  for (const [pattern, reason] of MESSAGE_REASONS) {
    const match = pattern.exec(message)
    if (match) return { ...failure, reason, httpStatus: match[1] ? Number(match[1]) : null }
  }
  return { ...failure, businessCode }
}

export interface WorkflowFailureContext {
  readonly atMs: number
  readonly isOnline: boolean
  readonly isTranscribing?: boolean
  readonly sessionId?: string
}

/** The session event for a failed take. */
export function toWorkflowFailureEvent(
  code: string,
  message: string,
  error: unknown,
  { atMs, isOnline, isTranscribing, sessionId }: WorkflowFailureContext,
): VoiceInputEventOf<'WORKFLOW_FAILED' | 'TRANSCRIBE_DONE'> {
  // A ring that recorded nothing is not a failure to a user who waits for text.
  if (code === 'RING_AUDIO_EMPTY' && isTranscribing) return { type: 'TRANSCRIBE_DONE', atMs, text: '', sessionId }
  const businessCode = extractVoiceBusinessCode(error)
  if (businessCode !== undefined) return { type: 'WORKFLOW_FAILED', atMs, code, message, businessCode, sessionId }
  const failureKind = !isOnline || isTransportNetworkFailure(error) ? 'network' : 'generic'
  return { type: 'WORKFLOW_FAILED', atMs, code, message, failureKind, sessionId }
}

/** Whatever else went wrong, the audio of the failed take is kept: a sentence cannot be said twice. */
export function wasNothingSaid(code: string, businessCode: number | null | undefined, cause?: unknown): boolean {
  const known = businessCode ?? extractVoiceBusinessCode(cause)
  return code === 'RING_AUDIO_EMPTY' || known === API_CODE.nothingRecognised
}

/** The short reason that the history shows. */
export function classifyHistoryTranscriptionFailure(
  code: string,
  message: string,
  businessCode: number | null | undefined,
  cause: unknown,
  isOnline: boolean,
): VoiceInputHistoryTranscriptionFailure {
  const known = businessCode ?? extractVoiceBusinessCode(cause) ?? businessCode
  const classified = classifyTranscriptionFailure(cause instanceof Error ? cause : new Error(message || code))

  function reason(): VoiceInputHistoryTranscriptionFailure['reason'] {
    const isAuth = typeof known === 'number' && AUTH_BUSINESS_CODES.has(known)
    if (isAuth || classified.httpStatus === 401 || code === 'MISSING_API_KEY') return 'auth'
    if (known === API_CODE.noCredits) return 'credits'
    if (TIMEOUT_FAILURE_REASONS.includes(classified.reason) || /\btimed?\s*out\b/i.test(message)) return 'timeout'
    const isNetwork = isTransportNetworkFailure(cause) || NETWORK_FAILURE_REASONS.includes(classified.reason)
    return !isOnline || isNetwork ? 'network' : 'generic'
  }

  return { reason: reason(), code, ...(known !== undefined && { businessCode: known }) }
}

/** Such a refusal ends the take at once: sending the recorded audio again could only be refused again. */
export function isNonFallbackDictationError(error: unknown): error is DictationServerError {
  return (
    error instanceof DictationServerError &&
    error.code !== null &&
    NON_FALLBACK_DICTATION_BUSINESS_CODES.has(error.code)
  )
}
