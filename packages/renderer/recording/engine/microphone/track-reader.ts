import { abortable } from '#shared/async/abortable'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { createNamedError, errorNameOf } from '../recording-failure'
import type { MicrophoneChunk } from './timed-chunk'
import { type TrackWorkerMessage, type TrackWorkerRequest, takeChunk } from './track-chunk'

/** About a second. Whatever does not fit is lost. */
const MAX_QUEUED_CHUNKS = 100

/** Not in the DOM types, and not in every browser. */
declare const MediaStreamTrackProcessor: new (init: {
  track: MediaStreamTrack
  maxBufferSize: number
}) => { readonly readable: ReadableStream<AudioData> }

type TrackStatus = 'muted' | 'unmuted' | 'ended'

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

function openTrackStream(track: MediaStreamTrack): ReadableStream<AudioData> | null {
  if (typeof MediaStreamTrackProcessor === 'undefined') return null
  try {
    return new MediaStreamTrackProcessor({ track, maxBufferSize: MAX_QUEUED_CHUNKS }).readable
  } catch (error) {
    if (['TypeError', 'NotSupportedError'].includes(errorNameOf(error))) return null
    throw error
  }
}

/**
 * A busy page reads a track too slowly to keep up, while a worker's messages wait for it without loss. So the page
 * reads only until this worker is ready, which is never if it fails to load.
 */
function startTrackWorker(sink: SampleSink) {
  const worker = new Worker(new URL('../../workers/track.worker.ts', import.meta.url), { type: 'module' })
  let isReady = false
  worker.onmessage = ({ data }: MessageEvent<TrackWorkerMessage>) => {
    if (data.type === 'chunks') data.chunks.forEach(sink.onChunk)
    else if (data.type === 'error') sink.onError(data.error)
    else if (data.type === 'ended') sink.onTrackStatus('ended')
    else isReady = true
  }
  return {
    isReady: () => isReady,
    takeOver: (request: TrackWorkerRequest) => worker.postMessage(request, [request.readable]),
    end(): void {
      worker.onmessage = null
      worker.terminate()
    },
  }
}

/** Resolves once the first samples have arrived, or with null where the platform has no track reader. */
export async function readMicrophoneTrack(
  track: MediaStreamTrack,
  { signal, sink, reporter }: ReadPathOptions,
  requiresTimestamps: boolean,
): Promise<ReadPath | null> {
  const readable = openTrackStream(track)
  if (readable === null) return null
  const reader = readable.getReader()
  const worker = startTrackWorker(sink)
  reporter.breadcrumb('mic-capture-stage', { stage: 'track-stream' })
  let isClosed = false
  let isHandedOver = false

  const close = async () => {
    isClosed = true
    worker.end()
    if (isHandedOver) return
    await reader.cancel().catch((error: unknown) => {
      reporter.report(error, {
        level: 'warning',
        scope: 'mic-capture:reader-close',
        fingerprint: ['gum', 'reader-close'],
      })
    })
  }

  const readOn = async () => {
    while (!worker.isReady()) {
      const { value } = await reader.read()
      if (isClosed) return value?.close()
      if (value === undefined) return sink.onTrackStatus('ended')
      sink.onChunk(takeChunk(value, requiresTimestamps))
    }
    if (isClosed) return
    isHandedOver = true
    reader.releaseLock()
    worker.takeOver({ readable, requiresTimestamps })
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
