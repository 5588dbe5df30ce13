/*
 * Runs dictation traces against a clock moved by hand and a span made of mocks, then feeds
 * hand-made transactions to the scrubber. Marks gather in the trace and reach the span in a single
 * call when it finishes, so the first test checks one complete attribute set. The span factory is
 * shared module state and has to be in place before a trace is created.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  configureVoiceInputPerformanceSpanFactory,
  createVoiceInputPerformanceTrace,
  type PerformanceSpan,
} from './voice-input-performance'
import { resolveDesktopTraceSampleRate, scrubVoiceInputPerformanceTransaction } from './voice-input-transaction'

// The factory outlives a test, so without this reset the throwing one below could reach a later
// trace.
afterEach(() => configureVoiceInputPerformanceSpanFactory(null))

function startTrace() {
  const span = { setAttributes: vi.fn(), setStatus: vi.fn(), end: vi.fn() } satisfies PerformanceSpan
  const startSpan = vi.fn(() => span)
  configureVoiceInputPerformanceSpanFactory(startSpan)
  // With a time origin of 5000 and a start at 1000, the span has to start at (5000 + 1000) / 1000
  // = 6 seconds.
  let nowMs = 1000
  const trace = createVoiceInputPerformanceTrace({
    postProcessLevel: 1,
    now: () => nowMs,
    timeOrigin: 5000,
    // One character over the limit of 128, so the id is replaced by 'unknown'.
    createCorrelationId: () => 'x'.repeat(129),
  })
  const wait = (delayMs: number) => {
    nowMs += delayMs
  }
  return { trace, span, startSpan, wait }
}

test('a trace keeps first times, counts requests and ends once', () => {
  const { trace, span, startSpan, wait } = startTrace()
  // 900 lies before the start at 1000; the difference of -100 is raised to 0.
  trace.markFinishSignal(900)
  // The capitals and the space fail the provider pattern, so 'unknown' replaces the initial
  // 'backend'.
  trace.associateSession('s1', 'Not Safe')
  wait(10)
  trace.markStatusRequest('timer')
  wait(10)
  // The count rises to 2 while the first request time stays 10. The terminal attributes take this
  // later request, at 20 by 'socket'.
  trace.markStatusRequest('socket')
  trace.markStatusResponse('pending')
  wait(10)
  // The first response stays 'pending' at 20. This one fills the terminal attributes at 30 and
  // turns the signal trigger from 'timer' into 'socket'.
  trace.markStatusResponse('complete')
  trace.markPasteComplete()
  // The code has small letters and a space, so no error code is expected among the attributes.
  trace.finish('failure', 'bad code')
  // Neither a second finish nor a late mark may change the result: the outcome stays 'failure' and
  // no submitted time appears.
  trace.finish('success')
  trace.markSubmitted()

  expect(startSpan).toHaveBeenCalledWith({ name: 'voice-input.workflow', op: 'voice-input.performance', startTime: 6 })
  expect(span.setAttributes).toHaveBeenCalledExactlyOnceWith({
    'voice_input.correlation_id': 'unknown',
    'voice_input.source': 'ring',
    'voice_input.provider': 'unknown',
    'voice_input.post_process_level': 'basic',
    'voice_input.finish_signal_ms': 0,
    'voice_input.dictation_session_id': 's1',
    'voice_input.status_request_ms': 10,
    'voice_input.status_request_count': 2,
    'voice_input.signal_trigger': 'socket',
    'voice_input.status_response_ms': 20,
    'voice_input.status_response': 'pending',
    'voice_input.terminal_status_request_ms': 20,
    'voice_input.terminal_status_trigger': 'socket',
    'voice_input.terminal_status_response_ms': 30,
    'voice_input.terminal_status_response': 'complete',
    'voice_input.paste_complete_ms': 30,
    'voice_input.workflow_duration_ms': 30,
    'voice_input.outcome': 'failure',
  })
  expect(span.setStatus).toHaveBeenCalledExactlyOnceWith({ code: 2 })
  expect(span.end).toHaveBeenCalledTimes(1)
})

test('a trace without spans, or with failing ones, does not disturb the dictation', () => {
  configureVoiceInputPerformanceSpanFactory(() => {
    throw new Error('no client')
  })
  // There is no assertion: the test fails if the factory's error escapes.
  createVoiceInputPerformanceTrace({ postProcessLevel: 0 }).finish('success')
})

test('sends only allow-listed data with a measurement', () => {
  const measure = (data: object) => ({
    transaction: 'voice-input.workflow',
    user: { id: '7' },
    tags: { channel: 'stable', account: 'bob' },
    contexts: { trace: { trace_id: 't', op: 'o', data, secret: 1 }, os: {} },
    sdkProcessingMetadata: { dynamicSamplingContext: { trace_id: 't', user_id: '7' }, request: {} },
  })
  // The source is on the list but is an array, and the text is not on the list, so both must
  // vanish.
  const data = { 'voice_input.outcome': 'success', 'voice_input.source': ['ring'], text: 'spoken' }
  expect(scrubVoiceInputPerformanceTransaction(measure(data))).toEqual({
    transaction: 'voice-input.workflow',
    tags: { channel: 'stable' },
    contexts: { trace: { trace_id: 't', op: 'o', data: { 'voice_input.outcome': 'success' } } },
    sdkProcessingMetadata: { dynamicSamplingContext: { trace_id: 't' } },
  })
  expect(scrubVoiceInputPerformanceTransaction(measure({ 'voice_input.outcome': 'skipped' }))).toBeNull()
  // A dictation on canary is sampled fully even when packaged, on stable at 0.3; an unpackaged
  // build samples everything.
  const rates = [
    resolveDesktopTraceSampleRate('canary', true, 'voice-input.workflow'),
    resolveDesktopTraceSampleRate('stable', true, 'voice-input.workflow'),
    resolveDesktopTraceSampleRate('canary', false, 'other'),
  ]
  expect(rates).toEqual([1, 0.3, 1])
})
