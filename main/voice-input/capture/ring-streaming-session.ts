import { abortable } from '#shared/async/abortable'
import type { ServerTranscriptionPolishLevel } from '#shared/voice-input-domain/dictation-polish-level'
import type { BackendSttConfig, RecognitionResult } from '../ports/recording-services'
import type {
  CreateDictationStream,
  DictationStream,
  DictationStreamObserver,
} from '../speech/backend-dictation-stream'
import { recognitionFailed } from '../speech/recognition-result'

/** About 16 s of speech. */
const RING_STREAMING_REPLAY_BUFFER_LIMIT_BYTES = 512 * 1024

const BUFFER_LIMIT_MESSAGE = 'Audio buffer exceeded 512 KiB before recognition setup.'

export interface RingStreamingSessionOptions {
  readonly initialConfig: BackendSttConfig
  readonly initialBufferedChunks: readonly Uint8Array[]
  readonly createStream: CreateDictationStream
  readonly observer?: DictationStreamObserver
  onActiveStreamError(error: Error): void
}

type RingIngestOutcome = { readonly ok: true } | { readonly ok: false; readonly error: unknown }

/** The live dictation of a ring take, which can still be taken over by a stream without polish. */
export interface RingStreamingSession {
  /** Resolves once the active stream has all the audio so far. */
  startInitialStream(): Promise<void>
  ingestChunk(chunk: Uint8Array): RingIngestOutcome
  /** Resends the whole take to a new stream, if all of it is still buffered. */
  reopenWithoutPolish(): void
  getAppliedPolishLevel(): ServerTranscriptionPolishLevel
  getTotalAcceptedBytes(): number
  /** Never rejects. */
  finish(signal?: AbortSignal): Promise<RecognitionResult>
  cancelActiveStream(): Promise<void>
}

interface ChunkBuffer {
  /** False when the chunk does not fit; the buffer is then empty. */
  add(chunk: Uint8Array): boolean
  takeAll(): Uint8Array[]
  readonly bytes: number
}

function createChunkBuffer(): ChunkBuffer {
  let chunks: Uint8Array[] = []
  let bytes = 0
  function takeAll(): Uint8Array[] {
    const taken = chunks
    chunks = []
    bytes = 0
    return taken
  }
  return {
    add(chunk) {
      const fits = bytes + chunk.length <= RING_STREAMING_REPLAY_BUFFER_LIMIT_BYTES
      if (fits) {
        chunks.push(chunk)
        bytes += chunk.length
      } else takeAll()
      return fits
    },
    takeAll,
    get bytes() {
      return bytes
    },
  }
}

/** Forwards only events of the active stream. */
function createFencedStreamObserver(
  observer: DictationStreamObserver,
  isCurrent: () => boolean,
): DictationStreamObserver {
  const fence =
    <Args extends unknown[]>(callback: ((...args: Args) => void) | undefined) =>
    (...args: Args) => {
      if (isCurrent()) callback?.(...args)
    }
  return {
    onSessionAssociated: fence(observer.onSessionAssociated),
    onEndSent: fence(observer.onEndSent),
    onSubmitted: fence(observer.onSubmitted),
    onSignal: fence(observer.onSignal),
    onStatusRequest: fence(observer.onStatusRequest),
    onStatusResponse: fence(observer.onStatusResponse),
  }
}

export function createRingStreamingPolishReopenSession(options: RingStreamingSessionOptions): RingStreamingSession {
  const { createStream, observer = {}, onActiveStreamError } = options
  /** Accepted, and not yet sent. */
  const pending = createChunkBuffer()
  /** Sent already, and kept as long as another stream may need it. */
  const replay = createChunkBuffer()
  const isWithinLimit = options.initialBufferedChunks.every(pending.add)

  let config = options.initialConfig
  let phase: 'connecting' | 'streaming' | 'ended' = 'connecting'
  let activeStream: DictationStream | null = null
  let reopened: Promise<void> | null = null
  let reopenFailure: unknown = null
  let streamedBytes = 0
  let isReopenable = getAppliedPolishLevel() !== 'none'

  function getAppliedPolishLevel(): ServerTranscriptionPolishLevel {
    return config.polishLevel ?? 'basic'
  }

  function closeReopenWindow(): void {
    isReopenable = false
    replay.takeAll()
  }

  function send(stream: DictationStream, chunk: Uint8Array): void {
    if (isReopenable && !replay.add(chunk)) closeReopenWindow()
    stream.sendAudio(chunk)
    streamedBytes += chunk.length
  }

  /** Rejects only for the active stream; a replaced one is ignored. */
  async function openStream(): Promise<void> {
    const isCurrent = () => activeStream === stream
    const stream = createStream(
      config,
      (error) => {
        // After the end of the audio, `finish` reports errors; a connection lost after the backend has everything is
        // harmless.
        if (isCurrent() && phase !== 'ended') onActiveStreamError(error)
      },
      createFencedStreamObserver(observer, isCurrent),
    )
    activeStream = stream
    try {
      await stream.start()
      if (!isCurrent()) return
      phase = 'streaming'
      for (const chunk of pending.takeAll()) send(stream, chunk)
    } catch (error) {
      if (isCurrent()) throw error
    }
  }

  /** Events of an abandoned stream are ignored, and nothing more is sent. */
  function end(): Promise<void> {
    const stream = activeStream
    activeStream = null
    phase = 'ended'
    pending.takeAll()
    closeReopenWindow()
    return stream ? stream.cancel() : Promise.resolve()
  }

  function failReopening(error: unknown): void {
    reopenFailure = error
    end().catch(() => {})
    onActiveStreamError(error instanceof Error ? error : new Error('Backend dictation stream failed to start.'))
  }

  return {
    async startInitialStream() {
      if (!isWithinLimit) throw new Error(BUFFER_LIMIT_MESSAGE)
      await openStream()
      await reopened
    },

    ingestChunk(chunk) {
      if (phase === 'connecting') {
        return pending.add(chunk) ? { ok: true } : { ok: false, error: new Error(BUFFER_LIMIT_MESSAGE) }
      }
      if (phase === 'ended' || activeStream === null) return { ok: true }
      try {
        send(activeStream, chunk)
        return { ok: true }
      } catch (error) {
        return { ok: false, error }
      }
    },

    reopenWithoutPolish() {
      if (!isReopenable || activeStream === null) return
      const retired = activeStream
      config = { ...config, polishLevel: 'none' }
      const unsent = pending.takeAll()
      for (const chunk of [...replay.takeAll(), ...unsent]) pending.add(chunk)
      isReopenable = false
      streamedBytes = 0
      phase = 'connecting'
      reopened = openStream().catch(failReopening)
      retired.cancel().catch(() => {})
    },

    getAppliedPolishLevel,
    getTotalAcceptedBytes: () => streamedBytes + pending.bytes,

    async finish(signal) {
      closeReopenWindow()
      if (reopened) await (signal ? abortable(reopened, signal).catch(() => {}) : reopened)
      if (signal?.aborted) {
        await end().catch(() => {})
        return recognitionFailed(signal.reason)
      }
      if (reopenFailure !== null) return recognitionFailed(reopenFailure)
      if (activeStream === null) return recognitionFailed(new Error('Backend dictation stream is unavailable.'))
      phase = 'ended'
      return activeStream.finish(signal)
    },

    cancelActiveStream: end,
  }
}
