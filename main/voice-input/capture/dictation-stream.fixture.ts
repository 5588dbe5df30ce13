import { createDeferred } from '#shared/async/deferred'
import type { BackendSttConfig, RecognitionResult } from '../ports/recording-services'
import type { CreateDictationStream, DictationStreamObserver } from '../speech/backend-dictation-stream'

interface FakeStream {
  readonly config: BackendSttConfig
  readonly observer: DictationStreamObserver
  /** The audio so far, joined. */
  heard(): number[]
  associate(maxDurationSeconds?: number): Promise<void>
  refuseStart(error: Error): Promise<void>
  /** A failure in the middle of the take. */
  fail(error: Error): void
  answer(result: RecognitionResult): void
  readonly cancelled: boolean
}

const turn = async () => {
  for (let count = 0; count < 10; count += 1) await Promise.resolve()
}

/** Fake dictation streams that the test controls. */
export function createFakeStreams() {
  const streams: FakeStream[] = []
  const options = { cancel: () => Promise.resolve() }

  const createDictationStream: CreateDictationStream = (config, onError, observer = {}) => {
    const started = createDeferred()
    const finished = createDeferred<RecognitionResult>()
    const chunks: Uint8Array[] = []
    let cancelled = false
    streams.push({
      config,
      observer,
      heard: () => [...Buffer.concat(chunks)],
      async associate(maxDurationSeconds) {
        observer.onSessionAssociated?.('backend-session', 'test', maxDurationSeconds)
        started.resolve()
        await turn()
      },
      async refuseStart(error) {
        started.reject(error)
        await turn()
      },
      fail: onError,
      answer: finished.resolve,
      get cancelled() {
        return cancelled
      },
    })
    return {
      start: () => started.promise,
      sendAudio: (pcm) => void chunks.push(pcm),
      finish: () => finished.promise,
      cancel() {
        cancelled = true
        return options.cancel()
      },
    }
  }
  return { streams, createDictationStream, options }
}
