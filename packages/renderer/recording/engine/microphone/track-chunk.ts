/*
 * Turns one AudioData into a mono chunk and defines the messages exchanged with the track worker.
 * The samples are copied out before the data is closed, so the chunk outlives its source, but the
 * caller must not use the data afterwards.
 */
import { assertSampleRate } from '../../workers/pipeline/sample-rate-normalizer'
import type { MicrophoneChunk } from './timed-chunk'

/** The one message to the track worker. */
export interface TrackWorkerRequest {
  readonly readable: ReadableStream<AudioData>
  readonly requiresTimestamps: boolean
}

export type TrackWorkerMessage =
  | { readonly type: 'ready' | 'ended' }
  | { readonly type: 'chunks'; readonly chunks: readonly MicrophoneChunk[] }
  | { readonly type: 'error'; readonly error: unknown }

function downmixAudioData(data: AudioData): Float32Array<ArrayBuffer> {
  const readPlane = (planeIndex: number) => {
    const plane = new Float32Array(data.numberOfFrames)
    // The explicit format makes the browser convert interleaved or integer audio, so each channel
    // arrives as its own plane of floats.
    data.copyTo(plane, { planeIndex, format: 'f32-planar' })
    return plane
  }
  if (data.numberOfChannels === 1) return readPlane(0)
  const planes = Array.from({ length: data.numberOfChannels }, (_, index) => readPlane(index))
  // Averaging keeps the mix within the range of its inputs: 0.8 and 0.4 give 0.6, where a plain
  // sum would exceed 1.
  return new Float32Array(data.numberOfFrames).map(
    (_, index) => planes.reduce((sum, plane) => sum + (plane[index] ?? 0), 0) / planes.length,
  )
}

/** Closes the data. */
export function takeChunk(data: AudioData, requiresTimestamps: boolean): MicrophoneChunk {
  try {
    assertSampleRate(data.sampleRate)
    const timestampUs = Number.isFinite(data.timestamp) ? data.timestamp : undefined
    if (requiresTimestamps && timestampUs === undefined) throw new Error('Microphone capture timestamp is unavailable')
    return { sampleRate: data.sampleRate, samples: downmixAudioData(data), timestampUs }
  } finally {
    data.close()
  }
}
