import { createDeferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'
import { CAPTURE_WINDOW_US, CLOCK_READ_TIMEOUT_MS, CONTENT_DRAIN_TIMEOUT_MS } from '../limits'
import {
  assertContinues,
  chunkDurationUs,
  chunkEndUs,
  isTimedChunk,
  type MicrophoneChunk,
  sliceChunkToWindow,
} from './timed-chunk'

const CLOCK_LAG_TOLERANCE_US = 1000

export interface ClockBoundaryOptions {
  /** The present in the time base of the chunks' timestamps, or null without such a clock. */
  readTime(): Promise<number | null>
  emit(chunk: MicrophoneChunk): void
  onFault(error: Error): void
}

/** A stretch of capture time whose audio is recorded. */
interface Segment {
  readonly startUs: number
  endUs: number
}

/** Everything that a fault or a reset throws away. Late work compares its state with the current one. */
function createState(isOpen: boolean) {
  return {
    isEnabled: false,
    isOpen,
    segments: [{ startUs: -Infinity, endUs: Infinity }] as Segment[],
    contentEndUs: null as number | null,
    pendingControls: 0,
    /** Chunks wait here while a control operation may still move a segment's end. */
    queue: [] as MicrophoneChunk[],
    chain: Promise.resolve(),
    lastClose: undefined as Promise<void> | undefined,
    drains: new Set<{ readonly cutoffUs: number; resolve(): void }>(),
  }
}

type State = ReturnType<typeof createState>

function isClockTime(timeUs: number | null): timeUs is number {
  return timeUs !== null && Number.isInteger(timeUs) && timeUs >= 0
}

function isInCaptureWindow(timeUs: number, contentEndUs: number): boolean {
  return timeUs >= contentEndUs - CLOCK_LAG_TOLERANCE_US && timeUs <= contentEndUs + CAPTURE_WINDOW_US
}

function moveSegments({ segments, contentEndUs }: State, open: boolean, timeUs: number): void {
  if (contentEndUs !== null && !isInCaptureWindow(timeUs, contentEndUs)) {
    throw new Error('Microphone content clock is outside the capture window')
  }
  const last = segments.at(-1)
  if (!last || timeUs < (open ? last.endUs : last.startUs)) throw new Error('Microphone control time moved backwards')
  if (open) segments.push({ startUs: timeUs, endUs: Infinity })
  else last.endUs = timeUs
}

/**
 * Pauses and resumes the microphone at the moment of capture rather than of arrival. Until it is enabled, and after
 * any fault, chunks pass untouched.
 */
export function createMicrophoneClockBoundary({ readTime, emit, onFault }: ClockBoundaryOptions) {
  let state = createState(true)

  function reset(isOpen = true): void {
    for (const drain of state.drains) drain.resolve()
    state = createState(isOpen)
  }

  function fault(of: State, error: unknown): void {
    if (of !== state) return
    const { queue, isOpen } = state
    reset(isOpen)
    // The queue holds audio that was meant to be recorded.
    if (isOpen) queue.forEach(emit)
    onFault(error instanceof Error ? error : new Error('Microphone content boundary failed'))
  }

  async function readClock(): Promise<number | null> {
    const outcome = await withinBudget(readTime(), CLOCK_READ_TIMEOUT_MS)
    if (outcome.kind === 'completed') return outcome.value
    throw outcome.kind === 'failed' ? outcome.error : new Error('Microphone clock request timed out')
  }

  function cutQueuedChunks(): void {
    for (let chunk = state.queue[0]; chunk !== undefined; chunk = state.queue[0]) {
      if (!isTimedChunk(chunk)) throw new Error('Microphone capture timestamp is unavailable')
      assertContinues(chunk, state.contentEndUs)
      state.queue.shift()
      const endUs = chunkEndUs(chunk)
      state.contentEndUs = endUs
      for (const part of state.segments.map((segment) => sliceChunkToWindow(chunk, segment.startUs, segment.endUs))) {
        if (part !== null) emit(part)
      }
      for (const drain of state.drains) if (drain.cutoffUs <= endUs) drain.resolve()
      state.segments = state.segments.filter((segment, index, all) => index === all.length - 1 || segment.endUs > endUs)
    }
  }

  async function applyControl(of: State, open: boolean): Promise<number> {
    const timeUs = await readClock()
    if (!isClockTime(timeUs)) throw new Error('Microphone content clock is unavailable')
    if (of !== state) return timeUs
    moveSegments(state, open, timeUs)
    state.pendingControls -= 1
    if (state.pendingControls === 0) cutQueuedChunks()
    return timeUs
  }

  async function waitForContent(of: State, cutoffUs: number): Promise<void> {
    if (of !== state || (state.contentEndUs ?? -Infinity) >= cutoffUs) return
    const drain = { cutoffUs, ...createDeferred() }
    of.drains.add(drain)
    const outcome = await withinBudget(drain.promise, CONTENT_DRAIN_TIMEOUT_MS)
    of.drains.delete(drain)
    if (outcome.kind === 'timed-out') throw new Error('Microphone content drain timed out')
  }

  /** A close settles once everything captured before it has been emitted. It never rejects. */
  function setOpen(open: boolean): Promise<void> | undefined {
    const of = state
    if (open === of.isOpen) return open ? undefined : of.lastClose
    of.isOpen = open
    if (!of.isEnabled) return undefined
    of.pendingControls += 1
    const control = of.chain.then(() => applyControl(of, open))
    const fail = (error: unknown) => fault(of, error)
    of.chain = control.then(() => {}, fail)
    if (open) return of.chain
    of.lastClose = control.then((timeUs) => waitForContent(of, timeUs)).catch(fail)
    return of.lastClose
  }

  return {
    setOpen,
    reset,
    drain: () => setOpen(false),
    isEnabled: () => state.isEnabled,

    /** Succeeds only when the clock and the chunks' timestamps agree. */
    async enable(): Promise<boolean> {
      const of = state
      if (of.isEnabled) return true
      const timeUs = await readClock().catch(() => null)
      if (of !== state || !of.isOpen || !isClockTime(timeUs) || of.contentEndUs === null) return false
      of.isEnabled ||= isInCaptureWindow(timeUs, of.contentEndUs)
      return of.isEnabled
    },

    push(chunk: MicrophoneChunk): void {
      if (!state.isEnabled) {
        state.contentEndUs = isTimedChunk(chunk) ? chunkEndUs(chunk) : null
        emit(chunk)
        return
      }
      state.queue.push(chunk)
      try {
        if (state.pendingControls === 0) cutQueuedChunks()
        const queuedUs = state.queue.reduce((sum, queued) => sum + chunkDurationUs(queued), 0)
        if (queuedUs > CAPTURE_WINDOW_US) throw new Error('Microphone control queue exceeded its budget')
      } catch (error) {
        fault(state, error)
      }
    },
  }
}
