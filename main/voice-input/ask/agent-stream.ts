/*
 * Sends one question to the chat agent and reads the streamed answer to its end. `openAgentStream`
 * builds the request body and leaves the transport to `requestEventStream`, which calls
 * `consumeAgentStream` with the response. There each frame updates the session id or the text
 * gathered so far, until a terminal event yields the result. Progress goes out through the
 * callbacks, while a refusal by the server becomes a thrown ServerAskAiError.
 */
import { randomUUID } from 'node:crypto'
import { ServerAskAiError } from '#main/backend-client/backend-errors'
import { streamAgentChat } from '#shared/backend-api/agent-chat'
import { CHAT_SESSION_ID } from '#shared/voice-input-domain/chat-session-id'
import { parseServerPayload, readBusinessCode } from './server-payload'
import { readSseStream, type SseFrame } from './sse-stream'
import { readTimeZone, requestEventStream, type StreamRequestOptions } from './stream-request'

const SERVER_ASKAI_TIMEOUT_MS = 60_000
const ENDPOINT = { call: streamAgentChat, label: 'AskAI', timeoutMs: SERVER_ASKAI_TIMEOUT_MS } as const

export interface AgentStreamOptions extends StreamRequestOptions {
  readonly query: string
  readonly entry?: 'ring'
  onResponseReceived?(): void
  /** The server has the question and answers it in this chat. */
  onAccepted?(sessionId: string): void
  /** The whole answer so far. */
  onDelta?(text: string): void
}

/**
 * `reply` is filled only when the agent is done and waits for nothing. If it awaits input, the
 * outcome is still 'done' but the reply is empty, and the text is known from `onDelta` alone.
 * `sessionId` is null when no valid id arrived.
 */
export interface AgentStreamResult {
  readonly sessionId: string | null
  readonly reply: string
  /** `closed`: the stream ended without a terminal event. */
  readonly outcome: 'done' | 'aborted' | 'error' | 'closed'
  readonly awaitingUserInput: boolean
}

/** The format of the user's local time for the agent: "2030-01-31 09:05:00". */
function formatLocalTime(time: Date): string {
  // `toISOString` prints UTC, so the time is shifted until its UTC fields read like the local
  // clock. At UTC+2 the offset is -120 minutes; subtracting it turns 07:05 UTC into 09:05. The
  // first 19 characters end with the seconds, which drops the milliseconds and the "Z".
  const shifted = new Date(time.getTime() - time.getTimezoneOffset() * 60_000)
  return shifted.toISOString().slice(0, 19).replace('T', ' ')
}

/** Asks the chat agent. Rejects with an abort error when the caller cancels. */
export async function openAgentStream(options: AgentStreamOptions): Promise<AgentStreamResult> {
  const { query: question, entry, onResponseReceived, onAccepted, onDelta, ...request } = options
  const query = question.trim()
  // A blank question rejects before any request is made.
  if (query === '') throw new Error('AskAI query is empty')
  const body = {
    message_id: randomUUID(),
    query,
    type: 'agent',
    channel: 'app',
    entry,
    timezone: readTimeZone(),
    time: formatLocalTime(new Date()),
  } as const
  return requestEventStream(
    ENDPOINT,
    request,
    body,
    (response, signal) => consumeAgentStream(response, signal, { onAccepted, onDelta }),
    onResponseReceived,
  )
}

async function consumeAgentStream(
  { body }: Response,
  signal: AbortSignal,
  { onAccepted, onDelta }: Pick<AgentStreamOptions, 'onAccepted' | 'onDelta'>,
): Promise<AgentStreamResult> {
  let sessionId: string | null = null
  let text = ''

  // The listener gets the full text each time and can replace what it shows. After a reset it gets
  // an empty text, which clears the discarded part.
  function setText(next: string): void {
    text = next
    onDelta?.(text)
  }

  function end(outcome: AgentStreamResult['outcome']): AgentStreamResult {
    return { sessionId, reply: '', outcome, awaitingUserInput: false }
  }

  // A returned result ends the answer; undefined means that the frame has settled nothing yet.
  // Unknown events are passed over.
  function handle({ event, data }: SseFrame): AgentStreamResult | undefined {
    const payload = parseServerPayload(data)
    switch (event) {
      case 'session': {
        const id = typeof payload?.session_id === 'string' ? payload.session_id.trim() : ''
        // The first valid id stays for the whole stream. A later 'session' event calls
        // `onAccepted` again, but with that same id.
        if (sessionId === null && CHAT_SESSION_ID.test(id)) sessionId = id
        if (sessionId !== null) onAccepted?.(sessionId)
        return undefined
      }
      case 'reset':
        setText('')
        return undefined
      case 'delta':
        // Pieces are appended: "Hel" and then "lo" reach the listener as "Hel" and "Hello". Empty
        // pieces cause no call.
        if (typeof payload?.text === 'string' && payload.text !== '') setText(text + payload.text)
        return undefined
      case 'done':
      case 'aborted':
      case 'error': {
        const businessCode = readBusinessCode(payload)
        // The code is looked at before the event's name, so even a 'done' or 'aborted' event is
        // thrown as an error when it carries a code other than zero.
        if (businessCode !== undefined && businessCode !== 0) {
          throw new ServerAskAiError(`AskAI stream error (${businessCode})`, { businessCode })
        }
        if (event !== 'done') return end(event)
        if (payload?.awaiting_user_input === true) return { ...end(event), awaitingUserInput: true }
        const reply = typeof payload?.reply === 'string' ? payload.reply : ''
        // The final reply takes precedence over the gathered pieces, which stand in when it is
        // missing or blank.
        return { ...end(event), reply: reply.trim() === '' ? text : reply }
      }
      default:
        return undefined
    }
  }

  if (body === null) return end('closed')
  const ending = await readSseStream(body, signal, handle)
  if (ending.result !== undefined) return ending.result
  // What remains after the last frame may be a plain payload instead of an event. If it has a
  // business code, it is treated as a refusal; otherwise the stream merely closed.
  const businessCode = readBusinessCode(parseServerPayload(ending.trailingText))
  if (businessCode === undefined) return end('closed')
  throw new ServerAskAiError(`AskAI request rejected (${businessCode})`, { businessCode })
}
