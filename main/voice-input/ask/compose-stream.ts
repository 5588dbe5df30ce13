/*
 * Sends an instruction and turns the event stream that comes back into one answer.
 * `openComposeStream` checks the input and passes `consumeComposeStream` to the transport as the
 * reader of the response. The reader takes the frames in order and hands tool stages to the
 * callback, until `done` gives an answer or `error` throws. Failures raised here are a
 * `ServerAskAiError` with a short `errorCode`, while a cancellation by the caller comes back as a
 * result.
 */
import { ServerAskAiError, type ServerAskAiErrorDetails } from '#main/backend-client/backend-errors'
import { streamCompose } from '#shared/backend-api/compose'
import {
  COMPOSE_RESULT_TYPES,
  type ComposeApplyTarget,
  type ComposeResultType,
  type VoiceInputComposeToolStage,
} from '#shared/voice-input-domain/compose-request'
import {
  parseServerPayload,
  readBusinessCode,
  readErrorCode,
  type ServerPayload,
  sanitizeRunId,
} from './server-payload'
import { readSseStream, type SseFrame } from './sse-stream'
import { requestEventStream, type StreamRequestOptions } from './stream-request'

/**
 * The timeout test moves its clock by exactly this much, so a longer limit has to be changed there
 * too.
 */
const COMPOSE_STREAM_TIMEOUT_MS = 95_000
const ENDPOINT = { call: streamCompose, label: 'Compose', timeoutMs: COMPOSE_STREAM_TIMEOUT_MS } as const

/**
 * Several tools share a stage. A tool that is missing here is still shown, as `generic`.
 */
const COMPOSE_KNOWN_TOOL_STAGES = new Map<string, VoiceInputComposeToolStage>([
  ['note_search', 'notes'],
  ['recent_notes', 'notes'],
  ['note_detail', 'notes'],
  ['search_notes', 'notes'],
  ['get_todo', 'todos'],
  ['conversation_search', 'chats'],
  ['recent_chats', 'chats'],
  ['web_search', 'web'],
  ['web_extract', 'web'],
])

export interface ComposeStreamOptions extends StreamRequestOptions {
  readonly instruction: string
  readonly selectedText?: string
  /**
   * Called for each status frame that names a tool, so the same stage can come several times in a
   * row.
   */
  onToolStage?(stage: VoiceInputComposeToolStage): void
}

export interface ComposeAnswer {
  readonly outcome: 'done'
  readonly resultType: ComposeResultType
  /** Not blank for an answer, empty for everything else. */
  readonly reply: string
  readonly apply: ComposeApplyTarget
  readonly runId: string | null
  readonly truncated: boolean
}
type ComposeResult = ComposeAnswer | { readonly outcome: 'aborted' }

const ABORTED = { outcome: 'aborted' } as const

/** Carries out an instruction, on the selected text if there is one. Being cancelled is a result, not a failure. */
export async function openComposeStream(options: ComposeStreamOptions): Promise<ComposeResult> {
  const { instruction: spoken, selectedText = '', onToolStage, ...request } = options
  const instruction = spoken.trim()
  // Comes before the abort check: an empty instruction throws even if the signal is already
  // aborted.
  if (instruction === '') throw new ServerAskAiError('Compose instruction is empty', { errorCode: 'empty_instruction' })
  if (request.signal?.aborted) return ABORTED
  // A blank selection is left out of the body, since spreading `false` adds nothing. Any other is
  // sent with its blanks intact.
  const body = { instruction, ...(selectedText.trim() !== '' && { selectedText }) }
  try {
    return await requestEventStream(ENDPOINT, request, body, (response, signal) =>
      consumeComposeStream(response, signal, onToolStage),
    )
  } catch (error) {
    // Looks at the caller's signal and not at the error, so whatever was thrown after a
    // cancellation counts as one. A timeout does not touch that signal and is thrown on.
    if (request.signal?.aborted) return ABORTED
    throw error
  }
}

async function consumeComposeStream(
  { body, status }: Response,
  signal: AbortSignal,
  onToolStage: ComposeStreamOptions['onToolStage'],
): Promise<ComposeAnswer> {
  function failure(message: string, details: ServerAskAiErrorDetails): ServerAskAiError {
    // Failures inside a stream carry the status of the response, so `httpStatus` can be 200 here.
    return new ServerAskAiError(message, { httpStatus: status, ...details })
  }

  function parse(data: string): ServerPayload {
    const payload = parseServerPayload(data)
    if (payload === null) throw failure('Compose SSE payload parse failed', { errorCode: 'invalid_sse_payload' })
    return payload
  }

  // Undefined lets `readSseStream` go on to the next frame; an answer or an exception ends the
  // reading.
  function handle({ event, data }: SseFrame): ComposeAnswer | undefined {
    switch (event) {
      case 'status': {
        // The data must be a JSON object even if it names no tool: `{}` is passed over, `[1]`
        // fails as `invalid_sse_payload`.
        const stage = normalizeComposeToolStage(parse(data).tool)
        if (stage !== null) onToolStage?.(stage)
        return undefined
      }
      case 'done':
        return readAnswer(parse(data), failure)
      case 'error': {
        const payload = parse(data)
        const businessCode = readBusinessCode(payload)
        // A numeric code is no error word: `{"error_code":114}` gives business code 114 and the
        // name `stream_error`.
        const errorCode = readErrorCode(payload) ?? 'stream_error'
        const runId = sanitizeRunId(payload.run_id)
        throw failure(`Compose stream error (${businessCode ?? errorCode})`, { businessCode, errorCode, runId })
      }
      // Other events, such as `delta`, are skipped without parsing their data.
      default:
        return undefined
    }
  }

  const ending = body === null ? { trailingText: '' } : await readSseStream(body, signal, handle)
  if (ending.result !== undefined) return ending.result
  // A plain JSON envelope has no event or data lines, so it gives no frame and is left as trailing
  // text. `{"code":114}` then becomes `business_114`; without a numeric code the stream counts as
  // cut off.
  const rest = parseServerPayload(ending.trailingText)
  const businessCode = readBusinessCode(rest)
  if (businessCode === undefined) {
    throw failure('Compose stream ended before done', { errorCode: 'stream_closed_prematurely' })
  }
  const errorCode = readErrorCode(rest) ?? `business_${businessCode}`
  throw failure(`Compose request rejected (${businessCode})`, { businessCode, errorCode })
}

/**
 * Null means that no tool was named, and then no stage is reported.
 */
function normalizeComposeToolStage(tool: unknown): VoiceInputComposeToolStage | null {
  const name = typeof tool === 'string' ? tool.trim() : ''
  return name === '' ? null : (COMPOSE_KNOWN_TOOL_STAGES.get(name) ?? 'generic')
}

function readAnswer(
  payload: ServerPayload,
  failure: (message: string, details: ServerAskAiErrorDetails) => ServerAskAiError,
): ComposeAnswer {
  // The defaults apply to missing fields only. An explicit null for `truncated` is rejected below.
  const { run_id, result_type, truncated = false, reply, apply = 'card' } = payload
  // A run id of the wrong type fails the whole answer, whereas a string that breaks the pattern
  // only becomes null.
  if (run_id !== undefined && typeof run_id !== 'string') {
    throw failure('Compose SSE payload parse failed', { errorCode: 'invalid_sse_payload' })
  }
  const runId = sanitizeRunId(run_id)
  const invalid = (message: string) => failure(message, { errorCode: 'invalid_done_payload', runId })

  const resultType = COMPOSE_RESULT_TYPES.find((type) => type === result_type)
  if (resultType === undefined) throw invalid('Compose done payload has invalid result_type')
  if (typeof truncated !== 'boolean') throw invalid('Compose done payload has invalid truncated flag')
  if (resultType !== 'answer') {
    // The reply is checked for its type and then dropped.
    if (reply !== undefined && typeof reply !== 'string') throw invalid('Compose done payload has invalid reply')
    return { outcome: 'done', resultType, reply: '', apply: 'card', runId, truncated: false }
  }
  if (typeof reply !== 'string') throw invalid('Compose done payload missing reply')
  if (reply.trim() === '') throw failure('Compose returned an empty response', { errorCode: 'empty_reply', runId })
  if (typeof apply !== 'string') throw invalid('Compose done payload has invalid apply')
  // An unknown target such as `popup` falls back to `card`. The reply keeps its outer blanks.
  return { outcome: 'done', resultType, reply, apply: apply === 'paste' ? 'paste' : 'card', runId, truncated }
}
