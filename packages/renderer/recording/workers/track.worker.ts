import type { MicrophoneChunk } from '../engine/microphone/timed-chunk'
import { type TrackWorkerMessage, type TrackWorkerRequest, takeChunk } from '../engine/microphone/track-chunk'

/** A chunk lasts 10 ms, and waking the page a hundred times a second costs more than recording. */
const CHUNKS_PER_MESSAGE = 5

const post = (message: TrackWorkerMessage, transfer?: Transferable[]) => self.postMessage(message, { transfer })

async function relay({ readable, requiresTimestamps }: TrackWorkerRequest): Promise<void> {
  let chunks: MicrophoneChunk[] = []
  function flush(): void {
    post(
      { type: 'chunks', chunks },
      chunks.map(({ samples }) => samples.buffer),
    )
    chunks = []
  }

  for await (const data of readable) {
    chunks.push(takeChunk(data, requiresTimestamps))
    if (chunks.length === CHUNKS_PER_MESSAGE) flush()
  }
  flush()
  post({ type: 'ended' })
}

self.addEventListener('message', ({ data }: MessageEvent<TrackWorkerRequest>) => {
  relay(data).catch((error: unknown) => post({ type: 'error', error }))
})
post({ type: 'ready' })
