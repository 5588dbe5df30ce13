/*
 * Collects the timings of one dictation and hands them to a tracing span when the dictation
 * finishes. Creating a trace fixes its start time and asks the configured factory for a span; the
 * marks then write to an attribute object in memory. Most times keep their first value, while the
 * terminal status follows the latest request. Finishing adds outcome and duration, freezes the
 * attributes and passes them to the span. Failures of the span are swallowed, so the dictation
 * goes on without the measurement.
 */
import { randomUUID } from 'node:crypto'
import {
  toServerTranscriptionPolishLevel,
  type VoiceInputDictationPostProcessLevel,
} from '#shared/voice-input-domain/dictation-polish-level'
import { VOICE_INPUT_SPAN_NAME, type VoiceInputAttribute } from './voice-input-transaction'

const MAX_OPAQUE_ID_LENGTH = 128
/**
 * Anything else, such as a name with spaces or capitals, is reported as 'unknown'.
 */
const SAFE_PROVIDER = /^[a-z0-9_-]{1,32}$/
/**
 * A code that does not match is left out, which keeps free error texts out of the measurement.
 */
const REPORTABLE_ERROR_CODE = /^[A-Z0-9_]{1,64}$/

type VoiceInputOutcome = 'success' | 'failure' | 'cancelled' | 'skipped'
type AttributeValue = string | number
type Attributes = Partial<Record<VoiceInputAttribute, AttributeValue>>

export interface PerformanceSpan {
  setAttributes(attributes: Record<string, AttributeValue>): unknown
  setStatus(status: { code: 0 | 1 | 2 }): unknown
  end(): void
}

interface PerformanceSpanOptions {
  readonly name: string
  readonly op: string
  /** Seconds since the epoch. */
  readonly startTime: number
}

/**
 * Cancelled and skipped share a code, so only the outcome attribute tells them apart.
 */
const SPAN_STATUS: Readonly<Record<VoiceInputOutcome, 0 | 1 | 2>> = { success: 1, failure: 2, cancelled: 0, skipped: 0 }

/**
 * Read once, when a trace is created. A trace begun before the factory is set stays without a
 * span.
 */
let startSpan: ((options: PerformanceSpanOptions) => PerformanceSpan) | null = null

/** Sets how spans are started. Until then traces measure and send nothing. */
export function configureVoiceInputPerformanceSpanFactory(factory: typeof startSpan): void {
  startSpan = factory
}

/** Measures one ring take from the gesture to the pasted text. Its operations never throw. */
export interface VoiceInputPerformanceTrace {
  /**
   * Takes a reading of the trace's clock, not a duration; readings before the start count as 0.
   */
  markFinishSignal(atMs: number): void
  markSourceStop(): void
  /**
   * Unlike the time marks, a later call replaces the earlier session and provider.
   */
  associateSession(sessionId: string, provider: string): void
  markEndSent(): void
  markSubmitted(): void
  markSentencePolishSignal(atMs: number): void
  markStatusRequest(trigger: string): void
  markStatusResponse(status: string): void
  markTranscribeDone(): void
  markClipboardWritten(): void
  markPasteComplete(): void
  /**
   * The first call decides; later calls and marks have no effect on what was sent.
   */
  finish(outcome: VoiceInputOutcome, errorCode?: string): void
}

export interface VoiceInputPerformanceTraceOptions {
  readonly postProcessLevel: VoiceInputDictationPostProcessLevel
  /** A clock in milliseconds; every time given to the trace is on it. */
  readonly now?: () => number
  /**
   * Defaults to the moment of creation. An earlier reading includes the time that passed before
   * the trace existed.
   */
  readonly startedAt?: number
  /** The clock's zero point, in milliseconds since the epoch. */
  readonly timeOrigin?: number
  readonly createCorrelationId?: () => string
}

/**
 * An id is kept whole or replaced, never cut: 128 characters pass, 129 give 'unknown'.
 */
const toOpaqueId = (id: string) => (id === '' || id.length > MAX_OPAQUE_ID_LENGTH ? 'unknown' : id)

function attempt<Result>(action: () => Result): Result | null {
  try {
    return action()
  } catch {
    // A failed measurement is dropped.
    return null
  }
}

export function createVoiceInputPerformanceTrace(
  options: VoiceInputPerformanceTraceOptions,
): VoiceInputPerformanceTrace {
  // The two defaults belong together, as their sum is a time since the epoch. Whoever replaces the
  // clock must give its matching origin too.
  const { postProcessLevel, now = () => performance.now(), timeOrigin = performance.timeOrigin } = options
  const startedAt = options.startedAt ?? now()
  const attributes: Attributes = {
    'voice_input.correlation_id': toOpaqueId((options.createCorrelationId ?? randomUUID)()),
    'voice_input.source': 'ring',
    'voice_input.provider': 'backend',
    'voice_input.post_process_level': toServerTranscriptionPolishLevel(postProcessLevel),
  }
  const startTime = (timeOrigin + startedAt) / 1000
  // Without a factory this is undefined and after a failure null, hence the optional calls on the
  // span in finish.
  const span = attempt(() => startSpan?.({ name: VOICE_INPUT_SPAN_NAME, op: 'voice-input.performance', startTime }))
  let latestRequest: { atMs: number; trigger: string } | null = null
  let isFinished = false

  // The default reads the clock at the call. The lower bound keeps a signal from before the start
  // from giving a negative time.
  const elapsedMs = (atMs = now()) => Math.max(0, atMs - startedAt)
  const set = (values: Attributes) => {
    if (!isFinished) Object.assign(attributes, values)
  }
  // An existing 0 counts as a value, because ?? replaces only null and undefined.
  const setOnce = (name: VoiceInputAttribute, value: AttributeValue) => set({ [name]: attributes[name] ?? value })

  // Overwrites on each call, so the last terminal response wins. It is paired with the latest
  // request, whose trigger also becomes the signal trigger; without a request only the response is
  // recorded.
  function markTerminalStatus(status: string): void {
    set({
      ...(latestRequest !== null && {
        'voice_input.terminal_status_request_ms': latestRequest.atMs,
        'voice_input.terminal_status_trigger': latestRequest.trigger,
        'voice_input.signal_trigger': latestRequest.trigger,
      }),
      'voice_input.terminal_status_response_ms': elapsedMs(),
      'voice_input.terminal_status_response': status,
    })
  }

  return {
    markFinishSignal: (atMs) => setOnce('voice_input.finish_signal_ms', elapsedMs(atMs)),
    markSourceStop: () => setOnce('voice_input.source_stop_ms', elapsedMs()),
    associateSession: (sessionId, provider) =>
      set({
        'voice_input.dictation_session_id': toOpaqueId(sessionId),
        'voice_input.provider': SAFE_PROVIDER.test(provider) ? provider : 'unknown',
      }),
    markEndSent: () => setOnce('voice_input.dictation_end_sent_ms', elapsedMs()),
    markSubmitted: () => setOnce('voice_input.submitted_ms', elapsedMs()),
    markSentencePolishSignal(atMs) {
      // Guards both values. Without it, a repeated signal would put 'push' back over a trigger
      // that a terminal status has set since.
      if (attributes['voice_input.sentence_polish_signal_ms'] !== undefined) return
      set({ 'voice_input.sentence_polish_signal_ms': elapsedMs(atMs), 'voice_input.signal_trigger': 'push' })
    },
    markStatusRequest(trigger) {
      // Replaced on every request, whereas the attributes below keep the first time and trigger.
      latestRequest = { atMs: elapsedMs(), trigger }
      setOnce('voice_input.status_request_ms', latestRequest.atMs)
      setOnce('voice_input.signal_trigger', trigger)
      set({ 'voice_input.status_request_count': Number(attributes['voice_input.status_request_count'] ?? 0) + 1 })
    },
    markStatusResponse(status) {
      setOnce('voice_input.status_response_ms', elapsedMs())
      setOnce('voice_input.status_response', status)
      // These two statuses end the polling record; one that arrives as the first response fills
      // both the first and the terminal attributes.
      if (status === 'complete' || status === 'failed') markTerminalStatus(status)
    },
    markTranscribeDone: () => setOnce('voice_input.transcribe_done_ms', elapsedMs()),
    markClipboardWritten: () => setOnce('voice_input.clipboard_written_ms', elapsedMs()),
    markPasteComplete: () => setOnce('voice_input.paste_complete_ms', elapsedMs()),
    finish(outcome, errorCode) {
      if (isFinished) return
      // Must come before the flag is set, since set ignores everything afterwards.
      set({ 'voice_input.workflow_duration_ms': elapsedMs(), 'voice_input.outcome': outcome })
      if (errorCode !== undefined && REPORTABLE_ERROR_CODE.test(errorCode)) set({ 'voice_input.error_code': errorCode })
      isFinished = true
      // Each step has its own guard, so the span is still ended when setting its attributes or
      // status throws.
      attempt(() => span?.setAttributes({ ...attributes }))
      attempt(() => span?.setStatus({ code: SPAN_STATUS[outcome] }))
      attempt(() => span?.end())
    },
  }
}
