/*
 * Gives a page its storage operations as functions that resolve to a VaultResult. Each body runs
 * inside toVaultResult, so code within it can throw, and unwrapVaultResult turns a failed inner
 * result into such a throw. Changes go as messages through the worker client, which supplies the
 * id for the request, while reads open the directories themselves.
 */
import {
  type RecordingMetaKey,
  type RootMetaKey,
  recordingMetaBaseName,
  rootMetaBaseName,
} from '#shared/recording-domain/storage/meta-keys'
import type { LocalCustodyObligationUpdate } from '#shared/recording-domain/storage/obligation-update'
import { isSafeRecordingId } from '#shared/recording-domain/storage/vault-ids'
import type { ProbedVault } from '#shared/recording-domain/storage/vault-probe'
import { unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import { toVaultResult } from './opfs-errors'
import { assetFileName, findAssetsDirectory, findRecordingDirectory, openRoot, readFileRange } from './opfs-layout'
import { getSharedOpfsMetaWorkerClient, type OpfsMetaWorkerClient } from './opfs-meta-client'
import type { RecordScope } from './opfs-meta-messages'
import { readRecord } from './opfs-records'
import { statPcmFile } from './pcm-files'

/**
 * Null stands for a key that has no base name. The operations below call this inside
 * toVaultResult, so their callers get a failed result and not an exception.
 */
export function requireBaseName(name: string | null): string {
  if (name === null) throw new VaultError('invalid-key')
  return name
}

async function listRecordingIds(): Promise<string[]> {
  const ids: string[] = []
  for await (const entry of (await openRoot()).values()) {
    // The root also holds the files of root records, so files and directories with other names are
    // passed over. The ids come in the order of the directory listing, unsorted.
    if (entry.kind === 'directory' && isSafeRecordingId(entry.name)) ids.push(entry.name)
  }
  return ids
}

/**
 * What a page without a core asks about its recordings, over the browser's private file store. Reads need neither a
 * lock nor the worker, so a worker that hangs does not hold them up.
 */
export function createOpfsStorage(getClient: () => OpfsMetaWorkerClient = getSharedOpfsMetaWorkerClient) {
  const root: RecordScope = { kind: 'root' }

  // The `satisfies` at the end demands every operation of ProbedVault, optional ones included, and
  // still keeps the exact types written here.
  return {
    readRootMeta: (key: RootMetaKey) =>
      toVaultResult(async () => {
        const baseName = requireBaseName(rootMetaBaseName(key))
        return unwrapVaultResult(await readRecord(await openRoot(), baseName))
      }),
    writeRootMeta: (key: RootMetaKey, jsonText: string) =>
      toVaultResult(async () => {
        const baseName = requireBaseName(rootMetaBaseName(key))
        const request = { type: 'write-dual-slot', scope: root, baseName, jsonText } as const
        // The client is fetched for each change and not up front, so a page that only reads never
        // asks for one.
        unwrapVaultResult(await getClient().call((id) => ({ ...request, id })))
      }),
    deleteRootMeta: (key: RootMetaKey) =>
      toVaultResult(async () => {
        const baseName = requireBaseName(rootMetaBaseName(key))
        unwrapVaultResult(await getClient().call((id) => ({ type: 'delete-dual-slot', id, scope: root, baseName })))
      }),
    updateObligation: (update: LocalCustodyObligationUpdate) =>
      toVaultResult(async () => {
        const updated = await getClient().call((id) => ({ type: 'update-obligations', id, update }))
        // Two layers: the outer result tells whether the call worked, and the reply's `result`
        // field holds the outcome of the update.
        return unwrapVaultResult(updated).result
      }),
    readMeta: (recordingId: string, key: RecordingMetaKey) =>
      toVaultResult(async () => {
        const baseName = requireBaseName(recordingMetaBaseName(key))
        // A recording without a directory gives a successful null, just like a missing record.
        return unwrapVaultResult(await readRecord(await findRecordingDirectory(recordingId), baseName))
      }),
    statPcm: (recordingId: string) =>
      toVaultResult(async () => statPcmFile(await findRecordingDirectory(recordingId), recordingId)),
    readAsset: (recordingId: string, assetId: string) =>
      toVaultResult(async () => {
        const name = assetFileName(assetId)
        // The range runs from 0 to the file's size, so the whole asset is loaded into memory.
        return readFileRange(await findAssetsDirectory(recordingId), name, ({ size }) => [0, size])
      }),
    listRecordings: () => toVaultResult(listRecordingIds),
  } satisfies Required<ProbedVault>
}
