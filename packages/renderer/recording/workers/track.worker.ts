import { type TrackWorkerMessage, type TrackWorkerRequest, takeChunk } from '../engine/microphone/track-chunk'

const post = (message: TrackWorkerMessage, transfer?: Transferable[]) => self.postMessage(message, { transfer })

async function relay({ readable, requiresTimestamps }: TrackWorkerRequest): Promise<void> {
  for await (const data of readable) {
    const chunk = takeChunk(data, requiresTimestamps)
    post({ type: 'chunk', chunk }, [chunk.samples.buffer])
  }
  post({ type: 'ended' })
}

self.addEventListener('message', ({ data }: MessageEvent<TrackWorkerRequest>) => {
  relay(data).catch((error: unknown) => post({ type: 'error', error }))
})
post({ type: 'ready' })
