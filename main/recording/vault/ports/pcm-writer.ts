import { fsyncSync } from 'node:fs'
import type { FileHandle } from 'node:fs/promises'
import { createSerialQueue } from '#shared/async/serial-queue'
import type { PcmPortOptions, VaultBytes } from '#shared/ipc/recording-vault'
import { isCount } from '#shared/recording-domain/storage/bytes'
import { requireValidPcm } from '#shared/recording-domain/storage/pcm-file'
import { planPcmResumeTail } from '#shared/recording-domain/storage/pcm-geometry'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import {
  unwrapVaultResult,
  VaultError,
  type VaultResult,
  vaultErr,
} from '#shared/recording-domain/storage/vault-result'
import { readExact, writeAll } from '../disk/exact-io'
import { toVaultResult, type VaultWarn } from '../disk/fs-errors'
import { inspectPcmFile } from '../disk/pcm-file'
import type { VaultDisk } from '../disk/vault-disk'

/**
 * An open PCM file. Operations run in call order, and a failed one leaves the writer usable. Offsets and lengths count
 * payload bytes. It buffers nothing and never syncs on its own: the page decides when its audio must be durable.
 */
export interface PcmWriter {
  readonly resumeTailFrame: VaultBytes | null
  /** With `truncateTo`, nothing is written beyond that length and the payload ends there. */
  writeAt(offset: number, bytes: Uint8Array, truncateTo?: number): Promise<VaultResult>
  truncate(length: number): Promise<VaultResult>
  sync(): Promise<VaultResult>
  getPayloadSize(): Promise<VaultResult<number>>
  close(): Promise<VaultResult>
  /** Never fails. */
  flushAndClose(): Promise<void>
  /** Syncs at once, outside the queue, for when nothing can be awaited. Throws if the sync fails. */
  emergencySyncClose(): void
}

function toFilePosition(offset: number, length = 0): number {
  if (!isCount(offset) || !isCount(PCM_HEADER_BYTES + offset + length)) throw new VaultError('invalid-key')
  return PCM_HEADER_BYTES + offset
}

async function readResumeTail(handle: FileHandle, recordingId: string, { channels, resume }: PcmPortOptions) {
  const { header, geometry } = requireValidPcm(await inspectPcmFile(handle, recordingId))
  if (header.channels !== channels) throw new VaultError('invalid-key')
  if (resume === undefined) return null
  const { tailSlice } = unwrapVaultResult(planPcmResumeTail(resume, geometry.rawPayloadBytes, channels))
  return tailSlice && readExact(handle, tailSlice.end - tailSlice.start, toFilePosition(tailSlice.start))
}

function createPcmWriter(handle: FileHandle, resumeTailFrame: VaultBytes | null, warn: VaultWarn): PcmWriter {
  const enqueue = createSerialQueue()
  let closing: Promise<void> | null = null

  // A FileHandle closes its descriptor only after the write in progress, so that write cannot reach a reused one.
  function release(): Promise<void> {
    closing ??= handle.close()
    return closing
  }

  function run<Value>(operation: () => Promise<Value>): Promise<VaultResult<Value>> {
    return enqueue(async () => {
      if (closing !== null) return vaultErr('aborted')
      const result = await toVaultResult(operation)
      return closing === null ? result : vaultErr('aborted')
    })
  }

  return {
    resumeTailFrame,
    writeAt: (offset, bytes, truncateTo) =>
      run(async () => {
        const position = toFilePosition(offset, bytes.length)
        if (truncateTo === undefined) return writeAll(handle, bytes, position)
        const fileLength = toFilePosition(truncateTo)
        await writeAll(handle, bytes.subarray(0, Math.max(0, truncateTo - offset)), position)
        await handle.truncate(fileLength)
      }),
    truncate: (length) => run(() => handle.truncate(toFilePosition(length))),
    sync: () => run(() => handle.sync()),
    getPayloadSize: () => run(async () => Math.max(0, (await handle.stat()).size - PCM_HEADER_BYTES)),
    close: () => enqueue(() => toVaultResult(release)),
    flushAndClose: () =>
      enqueue(async () => {
        if (closing === null)
          await handle.sync().catch((cause) => warn('Failed to flush NativePcmWriter during shutdown', cause))
        await release().catch((cause) => warn('Failed to close NativePcmWriter during shutdown', cause))
      }),
    emergencySyncClose() {
      if (closing !== null) return
      try {
        fsyncSync(handle.fd)
      } finally {
        release().catch((cause) => warn('Failed to close PCM fd during emergency shutdown', cause))
      }
    },
  }
}

/** Opens an existing PCM file. Bytes beyond a resume point stay until the caller overwrites or truncates them. */
export async function openPcmWriter(disk: VaultDisk, recordingId: string, options: PcmPortOptions): Promise<PcmWriter> {
  const handle = await disk.fs.open(disk.layout.pcm(recordingId), 'update')
  try {
    return createPcmWriter(handle, await readResumeTail(handle, recordingId, options), disk.warn)
  } catch (cause) {
    await disk.fs.closeLogged(handle)
    throw cause
  }
}
