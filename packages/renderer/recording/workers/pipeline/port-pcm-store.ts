import { frameBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { unwrapVaultResult, type VaultResult, vaultOk } from '#shared/recording-domain/storage/vault-result'
import type { PcmPortClient } from '../../vault/pcm-port-client'
import type { FrameStore } from './framing-engine'
import type { PipelineBoundary } from './pipeline-messages'

/**
 * Writes frames through the vault's PCM port, one request at a time, so that a backlog never overruns the port.
 * Every request is kept until a sync has covered it: after a failure the next flush sends them all again.
 */
export function createPortPcmStore(client: PcmPortClient, payloadBytes: number, resume?: PipelineBoundary): FrameStore {
  const frameSize = frameBytes(client.channels)
  let size = payloadBytes
  let unsynced: (() => Promise<VaultResult>)[] = []
  let sending = Promise.resolve(vaultOk())
  let hasFailed = false

  const persistedFrameCount = () => Math.ceil(size / frameSize)

  function send(request: () => Promise<VaultResult>): void {
    sending = sending.then((previous) => (previous.ok ? request() : previous))
  }

  function enqueue(request: () => Promise<VaultResult>): void {
    unsynced.push(request)
    send(request)
  }

  async function flush(): Promise<void> {
    if (unsynced.length === 0) return
    if (hasFailed) {
      sending = Promise.resolve(vaultOk())
      unsynced.forEach(send)
    }
    const covered = unsynced.length
    send(() => client.sync())
    const result = await sending
    hasFailed = !result.ok
    unwrapVaultResult(result)
    unsynced = unsynced.slice(covered)
  }

  return {
    persistedFrameCount,
    flush,
    writeFrame(seq, bytes, validLength) {
      const offset = seq * frameSize
      // A copy, because the caller moves the frame's buffer to the page.
      const copy = bytes.slice(0, validLength)
      const truncateTo = validLength === undefined ? undefined : offset + validLength
      size = truncateTo ?? Math.max(size, offset + frameSize)
      enqueue(() => client.writeAt(offset, copy, { truncateTo }))
      return persistedFrameCount()
    },
    truncateFrames(count) {
      const length = count * frameSize
      if (length >= size) return
      size = length
      enqueue(() => client.truncate(length))
    },
    readFrame: (seq) => (resume && seq === resume.totalFrames - 1 ? client.resumeTailFrame : null),
    async close() {
      // The audio is synced by now, so a failed close loses nothing.
      await client.close()
    },
  }
}
