/*
 * Submits questions to the chat agent and sorts the outcome into accepted, failed or unconfirmed.
 * `submit` first refuses what cannot be sent, then starts a stream under a controller of its own
 * and returns one promise for the acceptance and one for the end. The caller's signal is tied to
 * that controller only until the first promise settles; afterwards only `destroy` can stop the
 * stream. Running streams are kept in a map, through which `destroy` and `awaitActiveStreams`
 * reach them.
 */
import { ServerAskAiError } from '#main/backend-client/backend-errors'
import type { MainChatSettlement, MainChatSubmission, MainChatSubmissionManager } from '../ports/ask-ai-services'
import { extractTransportNetworkCode } from '../speech/transcription-failure'
import { submitServerAskAi } from './server-askai-submission'

/** These errors mean that the request never left the machine. */
const PRE_SEND_NETWORK_FAILURE_CODES = [
  'ENOTFOUND',
  'EAI_AGAIN',
  'ECONNREFUSED',
  'ENETUNREACH',
  'EHOSTUNREACH',
  'connect_failed',
]

type FailureKind = 'network' | 'generic'
type FailedSettlement = Extract<MainChatSettlement, { status: 'failed' }>

/**
 * Without a cause the key is left out altogether.
 */
function failed(code: string, failureKind: FailureKind = 'generic', cause?: unknown): FailedSettlement {
  return { status: 'failed', code, failureKind, ...(cause !== undefined && { cause }) }
}

function unconfirmed(failureKind: FailureKind, code = 'SERVER_ASKAI_UNCONFIRMED'): MainChatSettlement {
  return { status: 'unconfirmed', code, failureKind }
}

function classifyServerError(error: ServerAskAiError): MainChatSettlement {
  // An error without a status counts as 0, so only a business code can make it a rejection.
  const { errorCode, httpStatus = 0, businessCode } = error
  if (errorCode === 'timeout') return unconfirmed('network', 'SERVER_ASKAI_TIMEOUT')
  if (errorCode === 'stream_closed_prematurely') return unconfirmed('generic')
  // Status 429 is a rejection, and so is 200 with code 114. Code 0 is none, and 503 with code 503
  // stays unconfirmed, because a server that failed may still have stored the question.
  const isRejected = (httpStatus >= 400 && httpStatus < 500) || (httpStatus < 500 && Boolean(businessCode))
  if (!isRejected) return unconfirmed('generic')
  const settlement = failed('SERVER_ASKAI_FAILED', 'generic', error)
  return businessCode === undefined ? settlement : { ...settlement, businessCode }
}

/**
 * Reports "failed" only when the server cannot have the question, otherwise "unconfirmed": a retry after a wrong
 * "failed" would ask twice.
 */
function classifyMainChatSubmissionError(
  error: unknown,
  context: { readonly isOnline: boolean; readonly responseReceived: boolean },
): MainChatSettlement {
  if (error instanceof ServerAskAiError) return classifyServerError(error)
  const networkCode = extractTransportNetworkCode(error)
  // After a response has begun, the server may have the question, whatever broke the connection
  // later.
  if (context.responseReceived) return unconfirmed(networkCode === undefined ? 'generic' : 'network')
  if (!context.isOnline) return failed('SERVER_ASKAI_FAILED', 'network', error)
  if (networkCode === undefined) return failed('SERVER_ASKAI_FAILED', 'generic', error)
  // `ECONNREFUSED` is failed, since no connection came about. A code outside the list, such as
  // `ECONNRESET`, can follow a request that was already sent.
  const neverSent = PRE_SEND_NETWORK_FAILURE_CODES.includes(networkCode)
  return neverSent ? failed('SERVER_ASKAI_FAILED', 'network', error) : unconfirmed('network')
}

/**
 * Both promises are already resolved, so a caller treats a refusal like any other submission.
 */
function refuse(
  settlement: MainChatSettlement,
  outcome: Awaited<MainChatSubmission['completed']> = 'error',
): MainChatSubmission {
  return { settled: Promise.resolve(settlement), completed: Promise.resolve(outcome) }
}

export function createMainChatSubmissionManager(): MainChatSubmissionManager {
  const activeStreams = new Map<AbortController, MainChatSubmission['completed']>()
  let isDestroyed = false

  async function awaitActiveStreams(): Promise<void> {
    // Waits for the streams running at the time of the call, not for later ones. `completed` never
    // rejects, so one failed stream does not cut the wait short.
    await Promise.all(activeStreams.values())
  }

  return {
    submit({ authToken, signal, isOnline: readOnline = () => true, ...input }) {
      if (isDestroyed) return refuse(failed('SERVER_ASKAI_DESTROYED'), 'aborted')
      if (input.query.trim() === '') {
        return refuse(failed('ASK_AI_QUERY_EMPTY', 'generic', new Error('AskAI query is empty')))
      }
      if (!authToken || !input.apiBaseUrl) {
        return refuse(failed('SERVER_ASKAI_AUTH_MISSING', 'generic', new Error('AskAI authentication unavailable')))
      }
      // An aborted signal fires no further event, so the listener below would miss it.
      if (signal?.aborted) return refuse(failed('SERVER_ASKAI_ABORTED'), 'aborted')

      const stream = new AbortController()
      const cancel = () => stream.abort()
      signal?.addEventListener('abort', cancel)
      // Read before sending: a connection lost later does not make the question count as unsent.
      const isOnline = readOnline()
      let responseReceived = false
      const { accepted, completed } = submitServerAskAi({
        ...input,
        authToken,
        signal: stream.signal,
        onResponseReceived() {
          responseReceived = true
        },
      })
      activeStreams.set(stream, completed)
      void completed.finally(() => activeStreams.delete(stream))

      // Never rejects, because the second callback turns each error into a settlement.
      const settled = accepted
        .then(
          ({ sessionId }): MainChatSettlement => ({ status: 'accepted', sessionId }),
          (error: unknown) =>
            signal?.aborted
              ? failed('SERVER_ASKAI_ABORTED', 'generic', error)
              : classifyMainChatSubmissionError(error, { isOnline, responseReceived }),
        )
        // From here on the caller can no longer cancel the question.
        .finally(() => signal?.removeEventListener('abort', cancel))
      return { settled, completed }
    },
    awaitActiveStreams,
    destroy() {
      // Set before the wait, so that no new stream can start during it.
      isDestroyed = true
      for (const stream of activeStreams.keys()) stream.abort()
      return awaitActiveStreams()
    },
  }
}
