import { isValidRange } from '#shared/recording-domain/storage/bytes'
import { isSafeAssetId } from '#shared/recording-domain/storage/vault-ids'
import { VaultError, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { readExact } from '../disk/exact-io'
import { checkFreeSpace } from '../disk/free-space'
import { toVaultResult, unlessMissing } from '../disk/fs-errors'
import type { VaultDisk } from '../disk/vault-disk'
import { ASSET_SUFFIX } from '../disk/vault-layout'
import { createMetadataStore } from './metadata-store'
import { createPcmStore } from './pcm-store'

export type VaultStore = ReturnType<typeof createVaultStore>

function createAssetStore(disk: VaultDisk) {
  const { fs, layout } = disk

  async function listAssetIds(directory: string): Promise<string[]> {
    const files = (await fs.listDirectory(directory)).filter(
      (entry) => entry.isFile() && entry.name.endsWith(ASSET_SUFFIX),
    )
    return files
      .map(({ name }) => name.slice(0, -ASSET_SUFFIX.length))
      .filter(isSafeAssetId)
      .sort()
  }

  return {
    listAssets: (id: string) => disk.run(() => layout.assetsDir(id), listAssetIds),
    writeAsset: (id: string, assetId: string, bytes: Uint8Array) =>
      disk.run(
        () => layout.asset(id, assetId),
        (file) => disk.writeFile(file, bytes),
      ),
    readAsset: (id: string, assetId: string) => disk.run(() => layout.asset(id, assetId), fs.readBinaryFileIfExists),
    deleteAsset: (id: string, assetId: string) => disk.run(() => layout.asset(id, assetId), fs.deleteDurably),
  }
}

function createM4aStore({ fs, layout, run }: VaultDisk) {
  async function statFile(file: string) {
    const byteLength = await fs.regularFileSize(file)
    return byteLength === null ? null : { byteLength }
  }

  function readRange(file: string, start: number, end: number) {
    return fs.withFile(file, 'read', async (handle) => {
      if (!isValidRange(start, end, (await handle.stat()).size)) throw new VaultError('invalid-key')
      return readExact(handle, end - start, start)
    })
  }

  return {
    statM4a: (id: string) => run(() => layout.m4a(id), statFile),
    readM4aRange: (id: string, start: number, end: number) =>
      run(
        () => layout.m4a(id),
        (file) => readRange(file, start, end),
      ),
    deleteM4a: (id: string) => run(() => layout.m4a(id), fs.deleteDurably),
  }
}

/** The audio goes first: an interrupted removal must not leave audio from which the recording would be rebuilt. */
async function removeRecordingDir({ fs, layout }: VaultDisk, recordingId: string): Promise<void> {
  const directory = layout.recordingDir(recordingId)
  const stats = await fs.driver.lstat(directory)
  // A symbolic link is removed itself, never what it points to.
  if (stats.isDirectory()) {
    for (const bytes of [layout.pcm, layout.m4a, layout.assetsDir]) await fs.removeTree(bytes(recordingId))
    await fs.syncDirectory(directory)
  }
  await fs.removeTree(directory)
  await fs.syncDirectory(layout.root)
}

/** The operations on stored files. None of them looks at leases: a caller takes the one it needs first. */
export function createVaultStore(disk: VaultDisk) {
  const { fs, layout } = disk
  return {
    ...createMetadataStore(disk),
    ...createPcmStore(disk),
    ...createAssetStore(disk),
    ...createM4aStore(disk),
    listRecordings: () => disk.run(() => layout.root, disk.listRecordingIds),
    removeRecording: (id: string) =>
      disk.run(
        () => layout.recordingDir(id),
        async (): Promise<void> => void (await unlessMissing(removeRecordingDir(disk, id))),
      ),
    checkFreeSpace: () => toVaultResult(() => checkFreeSpace(fs.driver, layout.root)),
    probeStorage: async () => vaultOk({ available: (await toVaultResult(disk.ready)).ok, backend: 'posix' } as const),
  }
}
