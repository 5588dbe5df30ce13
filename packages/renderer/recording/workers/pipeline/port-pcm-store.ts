import { frameBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { PcmPortClient } from '../../vault/pcm-port-client'
import type { FrameStore } from './framing-engine'
import type { PipelineBoundary } from './pipeline-messages'

/** Well below what the port allows in flight. */
const FRAMES_PER_WRITE = 16

/**
 * Collects consecutive frames and sends them through the vault's PCM port at the next flush: a round trip to the core
 * costs far more than its bytes. Frames are kept until a sync has covered them, so a failed flush can be repeated.
 * Nothing may be written while a flush is running.
 */
export function createPortPcmStore(client: PcmPortClient, payloadBytes: number, resume?: PipelineBoundary): FrameStore {
  const frameSize = frameBytes(client.channels)
  let size = payloadBytes
  let syncedSize = payloadBytes
  let unsynced: Uint8Array[] = []
  let firstUnsyncedSeq = 0

  const persistedFrameCount = () => Math.ceil(size / frameSize)

  async function writeFrames(firstSeq: number, frames: readonly Uint8Array[]): Promise<void> {
    const bytes = new Uint8Array(frames.reduce((sum, { length }) => sum + length, 0))
    for (const [index, frame] of frames.entries()) bytes.set(frame, index * frameSize)
    unwrapVaultResult(await client.writeAt(firstSeq * frameSize, bytes))
  }

  async function flush(): Promise<void> {
    if (unsynced.length === 0 && size === syncedSize) return
    if (size < syncedSize) unwrapVaultResult(await client.truncate(size))
    // One request at a time, so that a backlog never overruns the port.
    for (let index = 0; index < unsynced.length; index += FRAMES_PER_WRITE) {
      await writeFrames(firstUnsyncedSeq + index, unsynced.slice(index, index + FRAMES_PER_WRITE))
    }
    unwrapVaultResult(await client.sync())
    syncedSize = size
    unsynced = []
  }

  return {
    persistedFrameCount,
    flush,
    writeFrame(seq, bytes, validLength = frameSize) {
      if (unsynced.length === 0) firstUnsyncedSeq = seq
      // A copy, because the caller moves the frame's buffer to the page.
      unsynced[seq - firstUnsyncedSeq] = bytes.slice(0, validLength)
      size = seq * frameSize + validLength
      return persistedFrameCount()
    },
    truncateFrames(count) {
      size = Math.min(size, count * frameSize)
    },
    readFrame: (seq) => (resume && seq === resume.totalFrames - 1 ? client.resumeTailFrame : null),
    async close() {
      // The audio is synced by now, so a failed close loses nothing.
      await client.close()
    },
  }
}
