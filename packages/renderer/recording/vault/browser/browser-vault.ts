/*
 * Builds the recording vault client on top of the browser's private file store. The shared storage
 * object supplies the base operations, and the media, discard and upload helpers work on the same
 * locks and the same small set of file reads. Record, asset and header writes are messages to one
 * worker, while reads and removals touch the directories directly. Inner helpers throw, and the
 * public methods wrap them so that callers receive a VaultResult. Creating a vault also starts a
 * background sweep of old files.
 */
import { toVaultResult } from '#renderer/foundation/recording-storage/opfs-errors'
import {
  ASSET_SUFFIX,
  ASSETS_DIRECTORY,
  assetFileName,
  findAssetsDirectory,
  findFile,
  findRecordingDirectory,
  M4A_FILE,
  openRoot,
  openScratchDirectory,
  PCM_FILE,
  readFileRange,
  removeEntry,
} from '#renderer/foundation/recording-storage/opfs-layout'
import { getSharedOpfsMetaWorkerClient } from '#renderer/foundation/recording-storage/opfs-meta-client'
import type { RecordScope } from '#renderer/foundation/recording-storage/opfs-meta-messages'
import { createOpfsStorage, requireBaseName } from '#renderer/foundation/recording-storage/opfs-storage'
import { isValidRange } from '#shared/recording-domain/storage/bytes'
import type { MediaFiles } from '#shared/recording-domain/storage/media-plan'
import { type RecordingMetaKey, recordingMetaBaseName } from '#shared/recording-domain/storage/meta-keys'
import { requireValidPcm } from '#shared/recording-domain/storage/pcm-file'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import { isSafeAssetId } from '#shared/recording-domain/storage/vault-ids'
import {
  MIN_FREE_SPACE_BYTES,
  unwrapVaultResult,
  VaultError,
  type VaultResult,
  vaultOk,
} from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../vault-client'
import { createBrowserDiscards } from './browser-discards'
import { createBrowserLocks } from './browser-locks'
import { createBrowserMedia } from './browser-media'
import { createBrowserUploader } from './browser-upload'

type Directory = FileSystemDirectoryHandle

const DAY_MS = 24 * 3_600_000

/** The audio goes first: an interrupted removal must not leave audio from which the recording would be rebuilt. */
async function removeRecording(recordingId: string): Promise<void> {
  const directory = await findRecordingDirectory(recordingId)
  // A recording without a directory counts as removed, so repeating the call succeeds.
  if (directory === null) return
  for (const name of [PCM_FILE, M4A_FILE, ASSETS_DIRECTORY]) await removeEntry(directory, name, { recursive: true })
  // The directory itself goes last and takes the records and anything else left in it along.
  await removeEntry(await openRoot(), recordingId, { recursive: true })
}

/**
 * Looks only at files directly inside the directory. Subdirectories are skipped, so sweeping the
 * root leaves the recordings' own directories alone. Each removal is wrapped separately, so one
 * file that refuses does not keep the later ones from being removed.
 */
async function removeOldFiles(directory: Directory, maxAgeMs: number, prefix = ''): Promise<void> {
  for await (const entry of directory.values()) {
    if (!(entry instanceof FileSystemFileHandle) || !entry.name.startsWith(prefix)) continue
    const { lastModified } = await entry.getFile()
    if (Date.now() - lastModified > maxAgeMs) await toVaultResult(() => removeEntry(directory, entry.name))
  }
}

/** Removes what closed and crashed tabs left behind. */
async function sweepStore(): Promise<void> {
  // An output that is still being written refuses.
  await removeOldFiles(await openScratchDirectory(), DAY_MS)
  // An access token is lost with its last tab, and nobody can ask for its owner any more.
  await removeOldFiles(await openRoot(), 30 * DAY_MS, 'owner-')
}

/**
 * Here start and end count from fileOffset, not from the beginning of the file. With a fileOffset
 * of 100 and a file of 1100 bytes, the range is checked against 1000, and 0 to 10 reads file bytes
 * 100 to 110. The check uses the size of the file at the time of the read. An invalid range fails
 * with 'invalid-key', a missing file with 'not-found'.
 */
async function readRange(directory: Directory | null, name: string, start: number, end: number, fileOffset = 0) {
  const bytes = await readFileRange(directory, name, (file) => {
    if (!isValidRange(start, end, file.size - fileOffset)) throw new VaultError('invalid-key')
    return [fileOffset + start, fileOffset + end]
  })
  if (bytes === null) throw new VaultError('not-found')
  return bytes
}

/** The restored audio of one transcode, whose id is part of the file's name. */
async function findTranscodeOutput(scratch: Directory, sessionId: string): Promise<string> {
  for await (const { name } of scratch.values()) if (name.endsWith(`-${sessionId}.m4a`)) return name
  throw new VaultError('not-found')
}

/**
 * The vault of a page without a core: the browser's private file store, which all tabs of this origin share. Small
 * records and files go through one worker; the pipeline and export workers write the audio themselves.
 */
export function createBrowserVault(): RecordingVaultClient {
  const storage = createOpfsStorage()
  const worker = getSharedOpfsMetaWorkerClient()
  const locks = createBrowserLocks()
  // The reads that playback, upload and discards share. They throw instead of returning a failed
  // result, so the helpers can use the values directly and leave the conversion to their outermost
  // wrapper.
  const files: MediaFiles = {
    statPcm: async (recordingId) => unwrapVaultResult(await storage.statPcm(recordingId)),
    m4aSize: async (recordingId) => (await findFile(await findRecordingDirectory(recordingId), M4A_FILE))?.size ?? null,
    readMeta: async (recordingId, key) => unwrapVaultResult(await storage.readMeta(recordingId, key)),
  }

  /** Names a record for the worker. */
  function withRecord<Value>(
    recordingId: string,
    key: RecordingMetaKey,
    use: (record: { readonly scope: RecordScope; readonly baseName: string }) => Promise<VaultResult<Value>>,
  ): Promise<VaultResult<Value>> {
    // Both the name check and the call to use run inside the wrapper, so whatever either throws
    // comes back as a failed result and not as a rejected promise.
    return toVaultResult(async () => {
      const baseName = requireBaseName(recordingMetaBaseName(key))
      return unwrapVaultResult(await use({ scope: { kind: 'recording', recordingId }, baseName }))
    })
  }

  // When the worker call fails, the store reads as neither available nor full. probeStorage then
  // reports it as unavailable, while checkFreeSpace, which looks at isFull alone, still reports
  // enough space.
  async function probeStore() {
    const probe = await worker.call((id) => ({ type: 'probe-opfs', id }))
    return probe.ok ? probe.value : { available: false, isFull: false }
  }

  const deleteFile = (recordingId: string, name: string) =>
    toVaultResult(async () => removeEntry(await findRecordingDirectory(recordingId), name))

  // Nothing waits for the sweep and its result is dropped, so a failing cleanup can't keep the
  // vault from being created.
  void toVaultResult(sweepStore)

  // Later entries win over earlier ones, so an operation defined below replaces one of the same
  // name that came in with a spread. Moving the spreads to the end would undo that.
  return {
    ...storage,
    ...createBrowserMedia({ files, locks }),
    ...createBrowserDiscards({ files, locks, removeRecording }),
    locks,
    streamUploadAttempt: createBrowserUploader(files, locks),

    async probeStorage() {
      const { available, isFull } = await probeStore()
      // A full store is there: the recordings in it can be played, finished and discarded.
      return vaultOk({ available: available || isFull, backend: 'opfs' })
    },
    // No byte count is available here, hence the null. Callers have to decide by sufficient.
    async checkFreeSpace() {
      const { isFull } = await probeStore()
      return vaultOk({ availableBytes: null, sufficient: !isFull, minRequiredBytes: MIN_FREE_SPACE_BYTES })
    },

    writeMeta: (recordingId, key, jsonText) =>
      withRecord(recordingId, key, async (record) => {
        const written = await worker.call((id) => ({ type: 'write-dual-slot', id, ...record, jsonText }))
        return written.ok ? vaultOk() : written
      }),
    // Answers with the text the worker reports as stored, which need not be the text passed in.
    // Callers should go on with the returned one.
    ensureMeta: (recordingId, key, jsonText) =>
      withRecord(recordingId, key, async (record) => {
        const stored = await worker.call((id) => ({ type: 'ensure-dual-slot', id, ...record, jsonText }))
        return stored.ok ? vaultOk(stored.value.jsonText) : stored
      }),
    deleteMeta: (recordingId, key) =>
      withRecord(recordingId, key, async (record) => {
        const deleted = await worker.call((id) => ({ type: 'delete-dual-slot', id, ...record }))
        return deleted.ok ? vaultOk() : deleted
      }),
    removeRecording: (recordingId) => toVaultResult(() => removeRecording(recordingId)),

    async initPcm(header) {
      // A browser that runs short of space may otherwise delete the audio. Some ask the user, so nothing waits for it.
      void toVaultResult(() => navigator.storage.persist())
      const created = await worker.call((id) => ({ type: 'init-pcm', id, header }))
      return created.ok ? vaultOk() : created
    },
    async repairPcmTail(recordingId) {
      const repaired = await worker.call((id) => ({ type: 'repair-pcm-tail', id, recordingId }))
      return repaired.ok ? vaultOk(repaired.value.geometry) : repaired
    },
    readPcmRange: (recordingId, start, end) =>
      toVaultResult(async () => {
        // The range is checked twice. This check keeps it within the aligned payload, so an
        // incomplete frame at the end can't be read. The one in readRange then compares it with
        // the file's current size. Offsets count payload bytes, and the header is skipped through
        // the last argument.
        const { geometry } = requireValidPcm(await files.statPcm(recordingId))
        if (!isValidRange(start, end, geometry.alignedPayloadBytes)) throw new VaultError('invalid-key')
        return readRange(await findRecordingDirectory(recordingId), PCM_FILE, start, end, PCM_HEADER_BYTES)
      }),
    deletePcm: (recordingId) => deleteFile(recordingId, PCM_FILE),
    /** The pipeline worker opens the file itself, which no second writer can do meanwhile. */
    openPcmTransport: async () => vaultOk({ kind: 'opfs', requireHeader: true }),

    listAssets: (recordingId) =>
      toVaultResult(async () => {
        const assetIds: string[] = []
        // A recording without an assets directory has an empty list, not an error.
        for await (const { name } of (await findAssetsDirectory(recordingId))?.values() ?? []) {
          const assetId = name.slice(0, -ASSET_SUFFIX.length)
          if (name.endsWith(ASSET_SUFFIX) && isSafeAssetId(assetId)) assetIds.push(assetId)
        }
        return assetIds.sort()
      }),
    writeAsset: (recordingId, assetId, content) =>
      toVaultResult(async () => {
        // Going through a Blob gives a fresh buffer with exactly the content's bytes. Handing that
        // buffer to the worker leaves the caller's own data usable.
        const buffer = await new Blob([content]).arrayBuffer()
        const request = { type: 'write-asset', recordingId, assetId, buffer } as const
        unwrapVaultResult(await worker.call((id) => ({ ...request, id }), [buffer]))
      }),
    deleteAsset: (recordingId, assetId) =>
      toVaultResult(async () => removeEntry(await findAssetsDirectory(recordingId), assetFileName(assetId))),

    // A missing file is a success with null here, whereas readM4aRange fails with 'not-found'.
    statM4a: (recordingId) =>
      toVaultResult(async () => {
        const byteLength = await files.m4aSize(recordingId)
        return byteLength === null ? null : { byteLength }
      }),
    readM4aRange: (recordingId, start, end) =>
      toVaultResult(async () => readRange(await findRecordingDirectory(recordingId), M4A_FILE, start, end)),
    deleteM4a: (recordingId) => deleteFile(recordingId, M4A_FILE),

    // Starts no work and creates no file. It only describes the job, with the new id as outputId,
    // and the same id later finds the output for range reads and cleanup.
    async openTranscode(options) {
      const sessionId = crypto.randomUUID()
      return vaultOk({ sessionId, job: { type: 'transcode-opfs', outputId: sessionId, ...options } })
    },
    readTranscodeOutputRange: (sessionId, start, end) =>
      toVaultResult(async () => {
        const scratch = await openScratchDirectory()
        return readRange(scratch, await findTranscodeOutput(scratch, sessionId), start, end)
      }),
    // The lookup throws when no name matches, so cleaning up an output that is already gone fails
    // with 'not-found'.
    cleanupTranscodeOutput: (sessionId) =>
      toVaultResult(async () => {
        const scratch = await openScratchDirectory()
        await removeEntry(scratch, await findTranscodeOutput(scratch, sessionId))
      }),
  }
}
