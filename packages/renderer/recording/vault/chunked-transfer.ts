import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { VaultBytes } from '#shared/ipc/recording-vault'
import {
  isVaultError,
  unwrapVaultResult,
  type VaultResult,
  vaultErr,
  vaultOk,
} from '#shared/recording-domain/storage/vault-result'

/** Within the limit of every vault request, and small enough not to stall the core while it copies a message. */
const CHUNK_BYTES = 4 * 1024 * 1024

type RangeReader = (id: string, start: number, end: number) => Promise<VaultResult<VaultBytes>>

export async function readInChunks(read: RangeReader, id: string, start: number, end: number): ReturnType<RangeReader> {
  if (end - start <= CHUNK_BYTES) return read(id, start, end)
  const bytes = new Uint8Array(end - start)
  for (let offset = start; offset < end; offset += CHUNK_BYTES) {
    const chunk = await read(id, offset, Math.min(offset + CHUNK_BYTES, end))
    if (!chunk.ok) return chunk
    bytes.set(chunk.value, offset - start)
  }
  return vaultOk(bytes)
}

/** The asset appears under its name only when all of it is stored. */
export async function writeAssetInChunks(
  vault: DesktopBridge['recordingVault'],
  recordingId: string,
  assetId: string,
  content: Blob,
): Promise<VaultResult> {
  const chunkAt = async (offset: number) =>
    new Uint8Array(await content.slice(offset, offset + CHUNK_BYTES).arrayBuffer())
  let uploadId: string | undefined
  try {
    if (content.size <= CHUNK_BYTES) return await vault.writeAsset(recordingId, assetId, await chunkAt(0))
    uploadId = unwrapVaultResult(await vault.beginAssetWrite(recordingId, assetId)).uploadId
    for (let offset = 0; offset < content.size; offset += CHUNK_BYTES) {
      unwrapVaultResult(await vault.writeAssetChunk(uploadId, offset, await chunkAt(offset)))
    }
    return await vault.commitAssetWrite(uploadId, content.size)
  } catch (error) {
    if (uploadId !== undefined) await vault.abortAssetWrite(uploadId)
    // Reading fails when the user's file was moved or changed after they picked it.
    return vaultErr(isVaultError(error) ? error.code : 'io-failed')
  }
}
