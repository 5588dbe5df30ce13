import type { RecordingMetaKey, RootMetaKey } from '#shared/recording-domain/storage/meta-keys'
import {
  commitObligationUpdate,
  type ObligationFiles,
  overlayToClear,
} from '#shared/recording-domain/storage/obligation-commit'
import {
  isValidLocalCustodyObligationUpdate,
  type LocalCustodyObligationUpdate,
} from '#shared/recording-domain/storage/obligation-update'
import { unwrapVaultResult, vaultErr } from '#shared/recording-domain/storage/vault-result'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import { toVaultResult } from '../disk/fs-errors'
import type { VaultDisk } from '../disk/vault-disk'

/** The vault's JSON files. Changes of one file run in order; reads need no queue, since files are replaced whole. */
export function createMetadataStore(disk: VaultDisk) {
  const { fs, layout } = disk
  const enqueue = createKeyedQueue()
  const obligationsFile = layout.rootMeta({ kind: 'obligations' })

  const read = (locate: () => string) => disk.run(locate, fs.readTextFileIfExists)
  const change = <Value>(locate: () => string, operation: (file: string) => Promise<Value>) =>
    disk.run(locate, (file) => enqueue(file, () => operation(file)))
  const write = (locate: () => string, text: string) => change(locate, (file) => disk.writeFile(file, text))

  const obligationFiles: ObligationFiles = {
    readDocument: () => read(() => obligationsFile),
    writeDocument: (text) => toVaultResult(() => disk.writeFile(obligationsFile, text)),
    readManifest: (recordingId) => read(() => layout.meta(recordingId, { kind: 'manifest' })),
  }

  async function updateObligation(update: LocalCustodyObligationUpdate) {
    if (!isValidLocalCustodyObligationUpdate(update)) return vaultErr('invalid-key')
    const commit = async () => unwrapVaultResult(await commitObligationUpdate(obligationFiles, update))
    const recordingId = overlayToClear(update)
    if (recordingId === null) return change(() => obligationsFile, commit)
    // An overlay is cleared only while there is no manifest, so no manifest write may overlap the commit.
    // The two queues are always taken in this order.
    return change(
      () => layout.meta(recordingId, { kind: 'manifest' }),
      () => enqueue(obligationsFile, commit),
    )
  }

  return {
    readRootMeta: (key: RootMetaKey) => read(() => layout.rootMeta(key)),
    writeRootMeta: (key: RootMetaKey, text: string) => write(() => layout.rootMeta(key), text),
    deleteRootMeta: (key: RootMetaKey) => change(() => layout.rootMeta(key), fs.deleteDurably),
    readMeta: (id: string, key: RecordingMetaKey) => read(() => layout.meta(id, key)),
    writeMeta: (id: string, key: RecordingMetaKey, text: string) => write(() => layout.meta(id, key), text),
    deleteMeta: (id: string, key: RecordingMetaKey) => change(() => layout.meta(id, key), fs.deleteDurably),
    ensureMeta: (id: string, key: RecordingMetaKey, text: string) =>
      change(
        () => layout.meta(id, key),
        async (file) => {
          const stored = await fs.readTextFileIfExists(file)
          if (stored === null) await disk.writeFile(file, text)
          return stored ?? text
        },
      ),
    updateObligation,
  }
}
