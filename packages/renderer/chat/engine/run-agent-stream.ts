import { AgentClientError, toAgentClientError } from '#renderer/data/agent/agent-client-error'
import { type AgentStreamEvent, isTerminalEvent } from '#renderer/data/agent/agent-stream-events'
import {
  isTargetGone,
  reportCommandError,
  reportStreamAnomaly,
  reportStreamError,
} from '#renderer/data/agent/report-agent-errors'
import { startPerformanceSpan } from '#renderer/foundation/telemetry/performance-span'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import type { ConversationAction } from './conversation-reducer'
import { createDeltaBatcher, type FrameScheduler } from './delta-batcher'
import {
  type AcceptedRun,
  type AgentStreamOperation,
  type AgentStreamResult,
  type StreamEnding,
  toServerStreamError,
} from './stream-outcome'

/** How long the server may take to end a stream after it has agreed to stop. */
const STOP_GRACE_MS = 5000

export interface AgentStreamOptions {
  readonly operation: AgentStreamOperation
  readonly frames: FrameScheduler
  createStream(signal: AbortSignal): AsyncIterable<AgentStreamEvent>
  cancelRun(run: AcceptedRun): Promise<unknown>
  dispatch(action: ConversationAction): void
  /** Also called for a stream that was abandoned meanwhile: its chat exists all the same. */
  onAccepted(run: AcceptedRun, isAbandoned: boolean): void
  /** An abandoned stream failed before the server had the question. */
  onLost(): void
  onTitle(title: string): void
  /** Called at most once, and not for an abandoned stream. */
  onSettled(result: AgentStreamResult): void
  reportContext(): Record<string, unknown>
}

export type AgentStream = ReturnType<typeof runAgentStream>

/** Reads one stream into the conversation. It never throws: every failure becomes a result. */
export function runAgentStream(options: AgentStreamOptions) {
  const { operation } = options
  const controller = new AbortController()
  const startedAtMs = performance.now()
  const statistics: { events: number; firstDeltaMs?: number } = { events: 0 }
  let accepted: AcceptedRun | undefined
  let ending: StreamEnding | undefined
  let isAbandoned = false
  let isStopRequested = false
  let graceTimer: ReturnType<typeof setTimeout> | undefined

  const context = () => ({ operation: operation.type, ...options.reportContext(), ...statistics })
  const batcher = createDeltaBatcher((event) => dispatch({ type: 'sse', event }), options.frames)

  function dispatch(action: ConversationAction): void {
    if (!isAbandoned) options.dispatch(action)
  }

  function settle(end: StreamEnding, action?: ConversationAction): void {
    if (ending !== undefined || isAbandoned) return
    ending = end
    batcher.flush()
    if (action !== undefined) dispatch(action)
    addRendererBreadcrumb('ai', end.type === 'local_interrupted' ? 'stream interrupted' : 'stream terminal', {
      type: end.type,
      ...statistics,
    })
    options.onSettled({ operation, accepted, ending: end })
  }

  async function cancel(run: AcceptedRun): Promise<void> {
    try {
      await options.cancelRun(run)
    } catch (error) {
      reportCommandError(error, 'cancel', context())
      if (!isTargetGone(error) && ending === undefined) {
        isStopRequested = false
        dispatch({ type: 'cancel_pending', isPending: false })
        dispatch({ type: 'notice', notice: { kind: 'error', error } })
        return
      }
    }
    if (ending === undefined) graceTimer = setTimeout(() => controller.abort(), STOP_GRACE_MS)
  }

  function receive(event: AgentStreamEvent): void {
    statistics.events += 1
    if (event.type === 'delta') statistics.firstDeltaMs ??= Math.round(performance.now() - startedAtMs)
    batcher.push(event)
    if (event.type === 'session' && accepted === undefined) {
      accepted = { sessionId: event.sessionId, messageId: event.messageId }
      addRendererBreadcrumb('ai', 'session established', { sessionId: event.sessionId })
      options.onAccepted(accepted, isAbandoned)
      if (isStopRequested) void cancel(accepted)
    }
    if (event.type === 'title') options.onTitle(event.title)
    if (event.type === 'unknown')
      reportStreamAnomaly('unknown-event', { eventName: event.eventName, dataBytes: event.data.length }, context())
    if (event.type === 'error') reportStreamError(toServerStreamError(event), { ...context(), runId: event.runId })
    if (isTerminalEvent(event)) settle(event)
  }

  /** `failure` is absent when the server closed the stream. */
  function breakOff(failure?: AgentClientError): void {
    if (ending !== undefined) return
    if (isAbandoned) {
      if (accepted === undefined) options.onLost()
      return
    }
    if (isStopRequested && (accepted !== undefined || failure === undefined || failure.type === 'aborted')) {
      settle({ type: 'local_aborted' }, { type: 'local_aborted' })
      return
    }
    if (failure === undefined) reportStreamAnomaly('truncated', statistics, context())
    const error = failure ?? new AgentClientError('network', { details: 'Stream closed without a terminal event' })
    if (error.type === 'network' && (accepted !== undefined || operation.type === 'resume')) {
      settle({ type: 'local_interrupted', error }, { type: 'stream_interrupted' })
      return
    }
    if (failure !== undefined) reportStreamError(failure, context())
    settle({ type: 'local_error', error }, { type: 'sse', event: { type: 'error', message: error.type } })
  }

  async function read(): Promise<void> {
    const span = startPerformanceSpan({ op: 'http.client', name: `ask-ai.stream.${operation.type}` })
    addRendererBreadcrumb('ai', 'stream start', context())
    try {
      for await (const event of options.createStream(controller.signal)) {
        receive(event)
        if (isAbandoned && accepted !== undefined) break
      }
      breakOff()
    } catch (error) {
      breakOff(toAgentClientError(error))
    } finally {
      clearTimeout(graceTimer)
      batcher.dispose()
      span.setAttribute('terminal', ending?.type ?? 'null')
      span.setAttribute('event_count', statistics.events)
      if (statistics.firstDeltaMs !== undefined) span.setAttribute('ttfb_ms', statistics.firstDeltaMs)
      span.end()
    }
  }

  void read()

  return {
    /** Cancels the run once the server has accepted it. Asked again, it stops waiting for the server. */
    stop(): void {
      if (ending !== undefined) return
      if (isStopRequested) {
        controller.abort()
        return
      }
      isStopRequested = true
      dispatch({ type: 'cancel_pending', isPending: true })
      if (accepted !== undefined) void cancel(accepted)
    },

    /** Stops listening; the run goes on. A question that is still on its way is delivered first. */
    abandon(): void {
      isAbandoned = true
      batcher.dispose()
      if (accepted !== undefined || ending !== undefined || operation.type === 'resume') controller.abort()
    },
  }
}
