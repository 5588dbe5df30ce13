import { AAC_FRAME_SAMPLES } from './transcode-job'

/** About half a minute: long against the overlap, and short enough for steady progress and a quick cancel. */
const CORE_FRAMES = 512
/** With this much of their neighbours' audio, two encoders choose the same windows at their seam. */
const LOOKBEHIND_FRAMES = 8
const LOOKAHEAD_FRAMES = 4
/** What the encoder puts in front of every stream. */
export const PRIMING_FRAMES = 1

/** A stretch of the recording that is encoded by itself. */
export interface EncoderSegment {
  /** The samples to encode, counted per channel. */
  readonly readStart: number
  readonly readEnd: number
  /** The AAC frames of the result that belong to this segment. */
  readonly firstFrame: number
  readonly frameCount: number
  readonly progressEnd: number
}

/** The kept frames of all segments follow each other without gap or overlap. Only the first keeps its priming. */
export function planEncoderSegments(sampleCount: number): EncoderSegment[] {
  const coreSamples = CORE_FRAMES * AAC_FRAME_SAMPLES
  return Array.from({ length: Math.ceil(sampleCount / coreSamples) }, (_, index) => {
    const start = index * coreSamples
    const end = Math.min(sampleCount, start + coreSamples)
    const coreFrames = Math.ceil((end - start) / AAC_FRAME_SAMPLES)
    const isFirst = index === 0
    return {
      readStart: isFirst ? 0 : start - LOOKBEHIND_FRAMES * AAC_FRAME_SAMPLES,
      readEnd: Math.min(sampleCount, end + LOOKAHEAD_FRAMES * AAC_FRAME_SAMPLES),
      firstFrame: isFirst ? 0 : PRIMING_FRAMES + LOOKBEHIND_FRAMES,
      frameCount: isFirst ? PRIMING_FRAMES + coreFrames : coreFrames,
      progressEnd: end / sampleCount,
    }
  })
}
