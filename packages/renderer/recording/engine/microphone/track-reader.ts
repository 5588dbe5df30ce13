import { abortable } from '#shared/async/abortable'
import { assertSampleRate } from '../../workers/pipeline/sample-rate-normalizer'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { createNamedError, errorNameOf } from '../recording-failure'
import type { MicrophoneChunk } from './timed-chunk'

const MAX_QUEUED_CHUNKS = 100

/** Not in the DOM types, and not in every browser. */
declare const MediaStreamTrackProcessor: new (init: {
  track: MediaStreamTrack
  maxBufferSize: number
}) => { readonly readable: ReadableStream<AudioData> }

export type TrackStatus = 'muted' | 'unmuted' | 'ended'

export interface SampleSink {
  onChunk(chunk: MicrophoneChunk): void
  onError(error: unknown): void
  onTrackStatus(status: TrackStatus): void
}

export interface ReadPathOptions {
  /** Aborts the wait for the first samples. */
  readonly signal: AbortSignal
  readonly sink: SampleSink
  readonly reporter: RecordingFaultReporter
}

export interface ReadPath {
  close(): Promise<void>
}

export function downmixAudioData(data: AudioData): Float32Array<ArrayBuffer> {
  const readPlane = (planeIndex: number) => {
    const plane = new Float32Array(data.numberOfFrames)
    data.copyTo(plane, { planeIndex, format: 'f32-planar' })
    return plane
  }
  if (data.numberOfChannels === 1) return readPlane(0)
  const planes = Array.from({ length: data.numberOfChannels }, (_, index) => readPlane(index))
  return new Float32Array(data.numberOfFrames).map(
    (_, index) => planes.reduce((sum, plane) => sum + (plane[index] ?? 0), 0) / planes.length,
  )
}

function takeChunk(data: AudioData, requiresTimestamps: boolean): MicrophoneChunk {
  try {
    assertSampleRate(data.sampleRate)
    const timestampUs = Number.isFinite(data.timestamp) ? data.timestamp : undefined
    if (requiresTimestamps && timestampUs === undefined) throw new Error('Microphone capture timestamp is unavailable')
    return { sampleRate: data.sampleRate, samples: downmixAudioData(data), timestampUs }
  } finally {
    data.close()
  }
}

function createReader(track: MediaStreamTrack): ReadableStreamDefaultReader<AudioData> | null {
  if (typeof MediaStreamTrackProcessor === 'undefined') return null
  try {
    return new MediaStreamTrackProcessor({ track, maxBufferSize: MAX_QUEUED_CHUNKS }).readable.getReader()
  } catch (error) {
    if (['TypeError', 'NotSupportedError'].includes(errorNameOf(error))) return null
    throw error
  }
}

/** Resolves once the first samples have arrived, or with null where the platform has no track reader. */
export async function readMicrophoneTrack(
  track: MediaStreamTrack,
  { signal, sink, reporter }: ReadPathOptions,
  requiresTimestamps: boolean,
): Promise<ReadPath | null> {
  const reader = createReader(track)
  if (reader === null) return null
  reporter.breadcrumb('mic-capture-stage', { stage: 'track-stream' })
  let isClosed = false

  const close = async () => {
    isClosed = true
    await reader.cancel().catch((error: unknown) => {
      reporter.report(error, {
        level: 'warning',
        scope: 'mic-capture:reader-close',
        fingerprint: ['gum', 'reader-close'],
      })
    })
  }

  const readOn = async () => {
    for (;;) {
      const { value } = await reader.read()
      if (isClosed) return value?.close()
      if (value === undefined) return sink.onTrackStatus('ended')
      sink.onChunk(takeChunk(value, requiresTimestamps))
    }
  }

  try {
    const { value } = await abortable(reader.read(), signal, (late) => late.value?.close())
    if (value === undefined) throw createNamedError('NotReadableError', 'Microphone ended before producing samples')
    if (value.numberOfFrames === 0) {
      value.close()
      throw createNamedError('NotReadableError', 'Empty microphone samples')
    }
    sink.onChunk(takeChunk(value, requiresTimestamps))
  } catch (error) {
    void close()
    throw error
  }
  readOn().catch((error: unknown) => isClosed || sink.onError(error))
  return { close }
}
