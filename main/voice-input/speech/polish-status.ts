/*
 * Obtains the polished text of a sentence session from two sources that race: status requests in a
 * loop and pushes from the signals. Both report to one function, which settles a shared deferred
 * on completion or failure and stops the loop. The pause between requests links them, since an
 * indecisive push cuts it short. An HTTP error or unreadable response ends the wait instead of
 * being retried.
 */
import { BackendTranscriptionHttpError } from '#main/backend-client/backend-errors'
import { buildBackendRequestHeaders } from '#main/backend-client/request-headers'
import type { MainLogger } from '#main/lib/logger'
import { abortable } from '#shared/async/abortable'
import { createDeferred } from '#shared/async/deferred'
import { callUrl } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import { POLISH_STATUS } from '#shared/backend-api/dictation-messages'
import { readApiEnvelope } from '#shared/backend-api/envelope'
import { getPolishStatus, type Polish, polishSchema } from '#shared/backend-api/sentence-polish'
import type { BackendSttConfig } from '../ports/recording-services'
import { DictationServerError } from './dictation-errors'
import { normalizeSentencePolishSessionId, type PolishPush, type PolishSignals } from './polish-signals'

const POLL_INTERVAL_MS = 100

type PolishStatus = Polish['status']
type PolishTrigger = 'poll' | 'push'

export interface PolishObserver {
  /** A push arrived, at this time on the monotonic clock. */
  onSignal?(atMs: number): void
  onStatusRequest?(trigger: PolishTrigger): void
  /**
   * Also runs for a decisive push, which has no request before it.
   */
  onStatusResponse?(status: PolishStatus): void
}

export interface PolishStatusOptions {
  readonly signals: PolishSignals
  readonly log: MainLogger
  readonly fetch: typeof fetch
}

/** The state of a polish session, or null when nothing was recognised. */
export function readSentencePolishResponse(body: unknown): Polish | null {
  const envelope = readApiEnvelope(body)
  if (envelope === null) throw new Error('Invalid backend polish response')
  if (envelope.code === API_CODE.nothingRecognised) return null
  if (envelope.code !== 0) throw new DictationServerError(envelope.code)
  // The text is left out of the schema so that a null or mistyped one does not fail the parse
  // while the session is still pending; it is checked by hand below.
  const session = polishSchema.omit({ polishedText: true }).safeParse(envelope.data).data
  if (!session?.sessionId.trim()) throw new Error('Invalid backend polish response data')
  const { polishedText } = envelope.data as { polishedText?: unknown }
  if (typeof polishedText === 'string') return { ...session, polishedText }
  if (session.status === 'complete') throw new Error('Backend polish completed without a text field')
  return session
}

export const polishHeaders = ({ authToken, clientId, getClientMeta }: BackendSttConfig) =>
  buildBackendRequestHeaders({ authToken, clientId, clientMeta: getClientMeta?.() })

/**
 * Waits for a session's polished text by polling. A decisive push ends the wait without another poll, and any other
 * push triggers the next poll early.
 */
export async function waitForPolishedText(
  sessionId: string,
  config: BackendSttConfig,
  signal: AbortSignal,
  { signals, log, fetch }: PolishStatusOptions,
  observer: PolishObserver = {},
): Promise<string> {
  const id = normalizeSentencePolishSessionId(sessionId)
  if (id === null) throw new Error('Invalid sentence polish session id')
  signal.throwIfAborted()

  const decision = createDeferred<string>()
  const settled = new AbortController()
  const pause = createPause()

  function note(status: PolishStatus, text = ''): void {
    // A response or push that comes after the decision is dropped, so the observer sees one final
    // status.
    if (settled.signal.aborted) return
    observer.onStatusResponse?.(status)
    if (status !== 'complete' && status !== 'failed') return
    if (status === 'failed') decision.reject(new Error('Backend polish failed'))
    else log.info('voice-input', 'backend polish complete', { sessionId, textLength: text.length })
    // After a failure this has no effect, because a promise keeps its first outcome.
    decision.resolve(text)
    settled.abort()
  }

  function receive({ arrivedAtMs, status, polishedText }: PolishPush): void {
    observer.onSignal?.(arrivedAtMs)
    // A completion without text is not decisive: it only hastens the next poll, which must bring
    // the text.
    if (status === POLISH_STATUS.failed) note('failed')
    else if (status === POLISH_STATUS.complete && polishedText !== undefined) note('complete', polishedText)
    else pause.interrupt()
  }

  async function ask(): Promise<void> {
    const url = callUrl(config.apiBaseUrl, getPolishStatus, { query: { sessionId } })
    // The caller's signal is not passed here; its abort reaches the request through the cleanup at
    // the end of the wait.
    const response = await fetch(url, { headers: polishHeaders(config), signal: settled.signal })
    if (!response.ok) throw new BackendTranscriptionHttpError('polish_status', response.status)
    const polish = readSentencePolishResponse(await response.json())
    if (polish) note(polish.status, polish.polishedText)
    else decision.resolve('')
  }

  async function askUntilSettled(): Promise<void> {
    for (;;) {
      const trigger = await pause.next()
      if (settled.signal.aborted) return
      observer.onStatusRequest?.(trigger)
      await ask()
    }
  }

  // Subscribing may deliver an earlier push at once, so it comes before the loop starts: a
  // decisive one then spares the first request, and any other marks that request as caused by a
  // push.
  const unsubscribe = signals.subscribe(id, receive)
  askUntilSettled().catch(decision.reject)
  try {
    return await abortable(decision.promise, signal)
  } finally {
    // Aborting first cancels a running request and lets the loop, once woken from its pause, see
    // that it must return.
    settled.abort()
    pause.interrupt()
    unsubscribe()
  }
}

/** The delay between two polls. The first poll is immediate; a wake-up is never lost. */
function createPause() {
  let delayMs = 0
  let isInterrupted = false
  let wake: (() => void) | null = null

  return {
    next: () =>
      new Promise<PolishTrigger>((resolve) => {
        // A push during a request finds nobody to wake, but its flag makes the following pause 0
        // ms instead of 100. Several such pushes merge into one early poll.
        const timer = setTimeout(goOn, isInterrupted ? 0 : delayMs)
        delayMs = POLL_INTERVAL_MS
        wake = goOn

        function goOn(): void {
          clearTimeout(timer)
          wake = null
          // The flag is read before it is cleared, so one interruption speeds up one poll.
          resolve(isInterrupted ? 'push' : 'poll')
          isInterrupted = false
        }
      }),
    interrupt() {
      isInterrupted = true
      wake?.()
    },
  }
}
