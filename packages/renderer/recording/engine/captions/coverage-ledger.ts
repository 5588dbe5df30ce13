import type { RecordingCaptions } from '#shared/recording-domain/recording-manifest'

export type CaptionCoverage = RecordingCaptions['coverage']
export type GapReason = 'interrupted' | 'backpressure' | 'asr-unavailable' | 'offline'

export interface AudioChunk {
  readonly startSample: number
  readonly endSample: number
  readonly data: Uint8Array
}

export const EMPTY_COVERAGE: CaptionCoverage = { revision: 0, sampleCount: 0, unknown: true, gaps: [] }

export type CoverageLedger = ReturnType<typeof createCoverageLedger>

/** Accounts for every sample: it was sent to the recogniser, waits in the queue, or is in a gap with a reason. */
export function createCoverageLedger(stored: CaptionCoverage) {
  const gaps = [...stored.gaps]
  const queue: AudioChunk[] = []
  let covered = stored.sampleCount

  function giveUpTo(endSample: number, reason: GapReason): void {
    if (endSample <= covered) return
    const last = gaps.at(-1)
    if (last?.reason === reason && last.endSample === covered) gaps.splice(-1, 1, { ...last, endSample })
    else gaps.push({ startSample: covered, endSample, reason })
    covered = endSample
  }

  const offeredEnd = () => queue.at(-1)?.endSample ?? covered

  /** Turns the queue, and anything further up to `endSample`, into a gap. */
  function giveUp(reason: GapReason, endSample = 0): void {
    giveUpTo(Math.max(offeredEnd(), endSample), reason)
    queue.length = 0
  }

  return {
    covered: () => covered,
    next: () => queue[0],
    giveUp,

    /** Queues the part of the audio that is new. Audio that was skipped before it becomes a gap. */
    enqueue(startSample: number, data: Uint8Array, bytesPerSample: number): AudioChunk | null {
      const endSample = startSample + data.length / bytesPerSample
      const begin = Math.max(startSample, offeredEnd())
      if (endSample <= begin) return null
      if (begin > offeredEnd()) giveUp('interrupted', begin)
      const chunk = { startSample: begin, endSample, data: data.slice((begin - startSample) * bytesPerSample) }
      queue.push(chunk)
      return chunk
    },

    markSent(): void {
      covered = queue.shift()?.endSample ?? covered
    },

    /** The coverage of the audio that is on disk; `last` itself when that has not changed. */
    describe(last: CaptionCoverage, sampleCount: number): CaptionCoverage {
      const cut = gaps
        .filter(({ startSample }) => startSample < sampleCount)
        .map((gap) => ({ ...gap, endSample: Math.min(gap.endSample, sampleCount) }))
      if (last.sampleCount === sampleCount && JSON.stringify(last.gaps) === JSON.stringify(cut)) return last
      return { revision: last.revision + 1, sampleCount, unknown: true, gaps: cut }
    },
  }
}
