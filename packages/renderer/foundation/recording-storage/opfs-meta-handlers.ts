/*
 * Carries out the storage requests that reach the worker, with one handler per request type.
 * Handlers that write a record or an asset, or create or repair a PCM file, first take a named
 * lock for that path. PCM sinks and transcode outputs live longer than one request: opening puts
 * the object in a table and replies with an id, which later requests must name. Handlers report
 * failure by rejecting, so their caller has to turn a rejection into a reply. An obligation update
 * may hold two locks at once, the manifest's outside and the obligations' inside.
 */
import { commitObligationUpdate, overlayToClear } from '#shared/recording-domain/storage/obligation-commit'
import {
  isValidLocalCustodyObligationUpdate,
  type LocalCustodyObligationUpdate,
  type ObligationUpdateResult,
} from '#shared/recording-domain/storage/obligation-update'
import { isSafeRecordingId } from '#shared/recording-domain/storage/vault-ids'
import { MIN_FREE_SPACE_BYTES, unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import { LOCK_WAIT_MS, lockNameOf, withExclusiveNamedLock } from './named-lock'
import { toVaultResult } from './opfs-errors'
import {
  ASSETS_DIRECTORY,
  assetFileName,
  createRecordingDirectory,
  findRecordingDirectory,
  openRoot,
  openScratchDirectory,
  removeEntry,
} from './opfs-layout'
import type { OpfsMetaOperations, OpfsMetaRequestOf, OpfsMetaRequestType, RecordScope } from './opfs-meta-messages'
import { ensureRecord, readRecord, removePlainRecord, removeRecord, writeRecord } from './opfs-records'
import { createPcmFile, openPcmSink, type PcmSink, repairPcmTail } from './pcm-files'
import { replaceContent } from './sync-access'
import { openOpfsTranscodeOutput, type TranscodeOutputWriter } from './transcode-output'

/**
 * Ties each request type to a handler with the matching fields and reply, so a new entry in
 * OpfsMetaOperations does not compile until it has a handler.
 */
export type OpfsMetaHandlers = {
  readonly [Type in OpfsMetaRequestType]: (
    request: OpfsMetaRequestOf<Type>,
  ) => Promise<OpfsMetaOperations[Type]['reply']>
}

/**
 * File names are built from this: slot a is recording-obligations.v1.a.bin and the plain file is
 * recording-obligations.v1.json. With another value, obligations already stored would no longer be
 * found.
 */
const OBLIGATIONS = 'recording-obligations.v1'
const OK = { type: 'ok' } as const

/** Each written path has one lock. The workers of all pages take turns under it. */
function withPathLock<Value>(key: string, work: () => Promise<Value>, waitMs?: number): Promise<Value> {
  return withExclusiveNamedLock(lockNameOf(key), work, { waitMs, kind: 'OPFS path lock' })
}

/**
 * The scope is part of the key, so equal base names in two recordings do not block each other: the
 * manifest of r1 gives `rec:r1:manifest`, a root record `root:` and its base name. Whoever changes
 * a record must take its key from here, or the lock excludes nobody.
 */
const recordKeyOf = (scope: RecordScope, baseName: string) =>
  `${scope.kind === 'root' ? 'root' : `rec:${scope.recordingId}`}:${baseName}`
/**
 * Creating and repairing share this key. An open sink does not hold it and relies on the exclusive
 * file handle instead.
 */
const pcmKeyOf = (recordingId: string) => `pcm:${recordingId}`

function createScope(scope: RecordScope): Promise<FileSystemDirectoryHandle> {
  return scope.kind === 'root' ? openRoot() : createRecordingDirectory(scope.recordingId)
}

/**
 * Must run under the obligations lock, because the stored document is read, changed and written
 * back. A failed commit is thrown by unwrapVaultResult.
 */
async function commitObligations(update: LocalCustodyObligationUpdate): Promise<ObligationUpdateResult> {
  const root = await openRoot()
  const committed = await commitObligationUpdate(
    {
      readDocument: () => readRecord(root, OBLIGATIONS),
      writeDocument: (text) =>
        toVaultResult(async () => {
          // The slots are written before the plain file goes, so a failure in between still leaves
          // the text readable. The plain file must go in the end: readRecord would fall back to
          // its older text if the slots were corrupted.
          await writeRecord(root, OBLIGATIONS, text)
          await removePlainRecord(root, OBLIGATIONS)
        }),
      // A recording without a directory reads as null, the same as one without a manifest.
      readManifest: async (recordingId) => readRecord(await findRecordingDirectory(recordingId), 'manifest'),
    },
    update,
  )
  return unwrapVaultResult(committed)
}

/** An overlay is cleared only while there is no manifest, so no manifest write may overlap the commit. */
async function updateObligations(update: LocalCustodyObligationUpdate): Promise<ObligationUpdateResult> {
  if (!isValidLocalCustodyObligationUpdate(update)) throw new VaultError('invalid-key')
  const commit = (waitMs?: number) =>
    withPathLock(recordKeyOf({ kind: 'root' }, OBLIGATIONS), () => commitObligations(update), waitMs)
  // Null means that no overlay will be cleared, so the manifest lock is not needed.
  const recordingId = overlayToClear(update)
  if (recordingId === null) return commit()
  // Taken before the manifest lock is requested, so time spent queueing for it counts. If that
  // takes 300 ms, the obligations lock may wait LOCK_WAIT_MS minus 300; once the budget is used up
  // it gets 0, not a negative number.
  const startedAt = performance.now()
  return withExclusiveNamedLock(lockNameOf(recordKeyOf({ kind: 'recording', recordingId }, 'manifest')), () =>
    // Both waits together must end before the page gives this worker up.
    commit(Math.max(0, LOCK_WAIT_MS - (performance.now() - startedAt))),
  )
}

/** Browsers do not tell how much room there is. Lengthening a file claims room without filling it. */
async function claimRoom(file: FileSystemFileHandle): Promise<void> {
  const handle = await file.createSyncAccessHandle()
  try {
    // Truncating past the end extends the file with zero bytes, and throws when the quota does not
    // allow that size.
    handle.truncate(MIN_FREE_SPACE_BYTES)
  } finally {
    handle.close()
  }
}

async function probeStore(): Promise<OpfsMetaOperations['probe-opfs']['reply']> {
  // A random name keeps probes that run at the same time off each other's file.
  const name = `probe-${crypto.randomUUID()}.tmp`
  let available = false
  const probe = await toVaultResult(async () => {
    const scratch = await openScratchDirectory()
    try {
      const file = await scratch.getFileHandle(name, { create: true })
      await replaceContent(file, Uint8Array.of(1))
      // Set between the one-byte write and the claim for room. A store that takes the byte but not
      // the claim is reported as available and full; if the first write already fails for lack of
      // space, it is full and not available.
      available = true
      await claimRoom(file)
    } finally {
      // Also gives back the claimed room, whether or not the claim succeeded.
      await removeEntry(scratch, name)
    }
  })
  return { type: 'probe-result', available, isFull: !probe.ok && probe.code === 'storage-full' }
}

/** What is open lives as long as the worker. */
function createOpenTable<Entry>() {
  const entries = new Map<string, Entry>()
  return {
    add(prefix: string, entry: Entry): string {
      const id = `${prefix}-${crypto.randomUUID()}`
      entries.set(id, entry)
      return id
    },
    get(id: string): Entry {
      const entry = entries.get(id)
      // Covers an id that was already taken as well as one handed out by an earlier worker, whose
      // table is gone.
      if (entry === undefined) throw new VaultError('aborted')
      return entry
    },
    take(id: string): Entry {
      // Goes through `this`, so `take` has to be called on the table itself. The entry leaves the
      // table before the caller closes it, so an id is used up even if closing fails.
      const entry = this.get(id)
      entries.delete(id)
      return entry
    },
  }
}

export function createOpfsMetaHandlers(): OpfsMetaHandlers {
  const sinks = createOpenTable<PcmSink>()
  const outputs = createOpenTable<TranscodeOutputWriter>()

  return {
    'write-dual-slot': ({ scope, baseName, jsonText }) =>
      withPathLock(recordKeyOf(scope, baseName), async () => {
        await writeRecord(await createScope(scope), baseName, jsonText)
        return OK
      }),
    'ensure-dual-slot': ({ scope, baseName, jsonText }) =>
      withPathLock(recordKeyOf(scope, baseName), async () => ({
        type: 'json',
        jsonText: await ensureRecord(await createScope(scope), baseName, jsonText),
      })),
    'delete-dual-slot': ({ scope, baseName }) =>
      withPathLock(recordKeyOf(scope, baseName), async () => {
        // Deleting looks the directory up instead of creating it; null then means there is nothing
        // to remove.
        const directory = scope.kind === 'root' ? await openRoot() : await findRecordingDirectory(scope.recordingId)
        await removeRecord(directory, baseName)
        return OK
      }),
    'update-obligations': async ({ update }) => ({
      type: 'obligation-updated',
      result: await updateObligations(update),
    }),

    'init-pcm': async ({ header }) => {
      // Checked before the id becomes part of a lock name and a directory.
      if (!isSafeRecordingId(header.recordingId)) throw new VaultError('invalid-key')
      await withPathLock(pcmKeyOf(header.recordingId), () => createPcmFile(header))
      return OK
    },
    'repair-pcm-tail': async ({ recordingId }) => ({
      type: 'geometry',
      geometry: await withPathLock(pcmKeyOf(recordingId), () => repairPcmTail(recordingId)),
    }),
    'write-asset': async ({ recordingId, assetId, buffer }) => {
      const name = assetFileName(assetId)
      // The lock covers one asset, so different assets of a recording can be written side by side.
      await withPathLock(`asset:${recordingId}:${assetId}`, async () => {
        const directory = await createRecordingDirectory(recordingId)
        const assets = await directory.getDirectoryHandle(ASSETS_DIRECTORY, { create: true })
        await replaceContent(await assets.getFileHandle(name, { create: true }), new Uint8Array(buffer))
      })
      return OK
    },

    'pcm-sink-open': async ({ recordingId, channels, resume }) => {
      // The sink keeps its exclusive handle until 'pcm-sink-close', so a second open of the same
      // recording fails in the meantime.
      const sink = await openPcmSink(recordingId, channels, resume)
      return { type: 'pcm-sink-opened', sinkId: sinks.add('sink', sink), resumeTailFrame: sink.resumeTailFrame }
    },
    'pcm-sink-write': async ({ sinkId, logicalOffset, buffer, truncateTo }) => {
      // Sink methods are synchronous. The `async` handler turns what they throw into a rejection,
      // which the worker's `then` can catch.
      sinks.get(sinkId).writeAt(logicalOffset, new Uint8Array(buffer), truncateTo)
      return OK
    },
    'pcm-sink-truncate': async ({ sinkId, logicalByteLength }) => {
      sinks.get(sinkId).truncate(logicalByteLength)
      return OK
    },
    'pcm-sink-sync': async ({ sinkId }) => {
      sinks.get(sinkId).sync()
      return OK
    },
    'pcm-sink-size': async ({ sinkId }) => ({ type: 'size', size: sinks.get(sinkId).getPayloadSize() }),
    'pcm-sink-close': async ({ sinkId }) => {
      sinks.take(sinkId).close()
      return OK
    },

    'transcode-open': async ({ recordingId, destination }) => ({
      type: 'transcode-opened',
      transcodeId: outputs.add('transcode', await openOpfsTranscodeOutput(recordingId, destination)),
    }),
    'transcode-write': async ({ transcodeId, offset, buffer }) => {
      outputs.get(transcodeId).writeOut(offset, new Uint8Array(buffer))
      return OK
    },
    'transcode-finalize': async ({ transcodeId, fastStartRelocate }) => ({
      type: 'transcode-finalized',
      ...(await outputs.take(transcodeId).finalize(fastStartRelocate)),
    }),
    'transcode-abort': async ({ transcodeId }) => {
      // Finalizing takes the id out of the table too, so an abort sent after it is rejected with
      // 'aborted' and does not reach the output.
      await outputs.take(transcodeId).abort()
      return OK
    },

    'probe-opfs': probeStore,
  }
}
