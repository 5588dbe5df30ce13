const US_PER_SECOND = 1_000_000
/** Capture timestamps jitter by a few milliseconds. */
const OVERLAP_TOLERANCE_US = 20_000
/** One device buffer is delivered as at most this many chunks with the same timestamp. */
const MAX_REPEATS = 16

export interface MicrophoneChunk {
  readonly sampleRate: number
  /** Mono. */
  readonly samples: Float32Array<ArrayBuffer>
  /** When the first sample was captured; absent where the read path does not know. */
  readonly timestampUs?: number
}

export interface TimedChunk extends MicrophoneChunk {
  readonly timestampUs: number
}

export function isTimedChunk(chunk: MicrophoneChunk): chunk is TimedChunk {
  return Number.isFinite(chunk.timestampUs)
}

export function chunkDurationUs({ samples, sampleRate }: MicrophoneChunk): number {
  return (samples.length / sampleRate) * US_PER_SECOND
}

export function chunkEndUs(chunk: TimedChunk): number {
  return chunk.timestampUs + chunkDurationUs(chunk)
}

/** A gap is lost audio and nothing can be done about it, but a clock that jumps back cannot be cut by time. */
export function assertContinues(chunk: TimedChunk, previousEndUs: number | null): void {
  if (previousEndUs !== null && chunk.timestampUs < previousEndUs - OVERLAP_TOLERANCE_US) {
    throw new Error('Microphone content time moved backwards')
  }
}

/** The samples captured from the start up to, but not including, the end. */
export function sliceChunkToWindow(chunk: TimedChunk, startUs: number, endUs: number): TimedChunk | null {
  const { samples, sampleRate, timestampUs } = chunk
  // The subtraction keeps rounding errors from moving a sample that lies exactly on the boundary.
  const indexOf = (timeUs: number) =>
    Math.min(samples.length, Math.max(0, Math.ceil(((timeUs - timestampUs) * sampleRate) / US_PER_SECOND - 1e-7)))
  const start = indexOf(startUs)
  const end = indexOf(endUs)
  if (end <= start) return null
  if (end - start === samples.length) return chunk
  return {
    sampleRate,
    samples: samples.slice(start, end),
    timestampUs: timestampUs + (start / sampleRate) * US_PER_SECOND,
  }
}

/** Gives a chunk that repeats the previous timestamp the time at which the previous chunk ended. */
export function createTimestampRepair(): (chunk: MicrophoneChunk) => MicrophoneChunk {
  let run: { readonly timestampUs: number; count: number; expectedUs: number } | null = null
  return (chunk) => {
    if (!isTimedChunk(chunk)) {
      run = null
      return chunk
    }
    if (run === null || Math.abs(chunk.timestampUs - run.timestampUs) > 1 || run.count >= MAX_REPEATS) {
      run = { timestampUs: chunk.timestampUs, count: 1, expectedUs: chunkEndUs(chunk) }
      return chunk
    }
    const repaired = { ...chunk, timestampUs: run.expectedUs }
    run.count += 1
    run.expectedUs = chunkEndUs(repaired)
    return repaired
  }
}
