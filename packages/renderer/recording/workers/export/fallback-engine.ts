import { planEncoderSegments } from './encoder-segments'
import { createSegmentEncoder, type SegmentEncoder } from './segment-encoder'
import { type AacOutput, frameCountOf, type TranscodeJobInput, type TranscodeResult, writeM4a } from './transcode-job'

/** Half of the cores stay free for the user and the next recording. */
const MAX_ENCODERS = Math.min(4, Math.ceil((globalThis.navigator?.hardwareConcurrency ?? 4) / 2))

async function encode({ pcm, onProgress }: TranscodeJobInput, aac: AacOutput): Promise<void> {
  const waiting = planEncoderSegments(frameCountOf(pcm))
  const encoders = waiting.slice(0, MAX_ENCODERS).map(() => createSegmentEncoder(pcm, aac))

  function startNextSegment(encoder: SegmentEncoder) {
    return waiting.splice(0, 1).map((segment) => {
      const frames = encoder.encode(segment)
      // A failure is thrown when it is this segment's turn.
      frames.catch(() => {})
      return { encoder, segment, frames }
    })
  }

  const running = encoders.flatMap(startNextSegment)
  try {
    for (let oldest = running.shift(); oldest !== undefined; oldest = running.shift()) {
      const frames = await oldest.frames
      running.push(...startNextSegment(oldest.encoder))
      for (const frame of frames) await aac.addPacket(frame)
      onProgress(oldest.segment.progressEnd)
    }
  } finally {
    // Segments that are still running fail with their encoder.
    await Promise.allSettled(encoders.map((encoder) => encoder.close()))
  }
}

/** Encodes with the WebAssembly encoder that ships with the application, several segments at a time. */
export function transcodeWithFallbackEncoder(job: TranscodeJobInput): Promise<TranscodeResult> {
  return writeM4a(job, (aac) => encode(job, aac))
}
