// A take's audio goes from the pre-roll through the enhancement to the voice session, which expects 16 kHz.
import type { StreamingRecordingPipeline } from '@tessaloom/ring-sdk/glue'
import { RING_AUDIO_SAMPLE_RATE } from '#shared/ring-domain/ring-events'
import { pcm16ToLittleEndianBuffer } from '../ports'
import type { RingAudioGlue } from './glue-loader'

const RING_PRE_ROLL_DURATION_SECONDS = 15
const RING_ENHANCER_WARMUP_MS = 300

export const RING_PRE_ROLL_MAX_SAMPLES_8KHZ = RING_AUDIO_SAMPLE_RATE * RING_PRE_ROLL_DURATION_SECONDS

export type RingTakeAudioPipeline = Pick<StreamingRecordingPipeline, 'push' | 'finish' | 'abort'>
export type PreRollBuffer = ReturnType<typeof createCircularPreRollBuffer>

/** Repeats each sample. */
export function ringPcmTo16KhzMonoBase64(samples: Int16Array): string {
  const doubled = new Int16Array(samples.length * 2)
  samples.forEach((sample, index) => {
    doubled[2 * index] = sample
    doubled[2 * index + 1] = sample
  })
  return pcm16ToLittleEndianBuffer(doubled).toString('base64')
}

/** Keeps the newest samples of a take that the voice session has not bound yet. */
export function createCircularPreRollBuffer(maxSamples: number) {
  const packets: Int16Array[] = []
  let sampleCount = 0

  return {
    push(packet: Int16Array): void {
      packets.push(packet)
      sampleCount += packet.length
      for (let oldest = packets[0]; oldest !== undefined && sampleCount > maxSamples; oldest = packets[0]) {
        const cut = Math.min(oldest.length, sampleCount - maxSamples)
        sampleCount -= cut
        if (cut === oldest.length) packets.shift()
        else packets[0] = oldest.subarray(cut)
      }
    },
    isFull: () => sampleCount >= maxSamples,
    drain(): Int16Array[] {
      sampleCount = 0
      return packets.splice(0)
    },
  }
}

export function createTakeAudioPipeline(
  glue: RingAudioGlue,
  onOutput: (samples: Int16Array) => void,
): RingTakeAudioPipeline {
  return new glue.StreamingRecordingPipeline({
    sampleRate: RING_AUDIO_SAMPLE_RATE,
    channels: 1,
    encoder: {
      write(samples) {
        if (samples.length > 0) onOutput(samples)
      },
      finish: async () => {},
      abort: async () => {},
    },
    enhancerOptions: { warmupMs: RING_ENHANCER_WARMUP_MS },
  })
}
