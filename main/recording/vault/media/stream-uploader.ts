import type { FileHandle } from 'node:fs/promises'
import path from 'node:path'
import { createJobTable } from '#main/transfers/job-table'
import { type MultipartUploadOptions, uploadMultipartFileFromDisk } from '#main/transfers/multipart-upload'
import type { StreamUploadRequest, StreamUploadResult } from '#shared/ipc/recording-vault'
import { assertRecordingOwner } from '#shared/recording-domain/storage/media-plan'
import { VaultError, type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { toVaultResult, unlessMissing } from '../disk/fs-errors'
import type { VaultDisk } from '../disk/vault-disk'
import type { LockBroker } from '../lock-broker'
import { mediaFilesOn } from './media-source'

const RESTORE_FILE_ENDING = /^[0-9a-f-]{36}\.m4a$/

export interface StreamUploaderOptions {
  readonly disk: VaultDisk
  readonly locks: LockBroker
  readonly apiBaseUrl: string
  /** Null while the token is being changed. */
  getToken(): Promise<string | null>
}

export type UploadCallbacks = Pick<MultipartUploadOptions, 'onTransferStarted' | 'onProgress'>
export type StreamUploader = ReturnType<typeof createDesktopRecordingStreamUploader>

function normalizeApiBase(address: string): string | null {
  const url = URL.canParse(address) ? new URL(address) : null
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url.href.replace(/\/$/, '') : null
}

async function findNewestRestoreOutput({ fs, layout }: VaultDisk, prefix: string): Promise<string> {
  let newest: { file: string; mtimeMs: number } | undefined
  for (const entry of await fs.listDirectory(layout.scratchDir)) {
    const file = path.join(layout.scratchDir, entry.name)
    if (!entry.isFile() || !file.startsWith(prefix) || !RESTORE_FILE_ENDING.test(file.slice(prefix.length))) continue
    const stats = await unlessMissing(fs.driver.stat(file))
    if (stats && stats.mtimeMs >= (newest?.mtimeMs ?? -Infinity)) newest = { file, mtimeMs: stats.mtimeMs }
  }
  if (newest === undefined) throw new VaultError('not-found')
  return newest.file
}

/** Failures of the file or the form are the caller's; everything else is the network's. */
function toNetworkError(cause: unknown): StreamUploadResult {
  const message = cause instanceof Error ? cause.message : ''
  if (message === 'source-file-changed') throw new VaultError('corrupted')
  if (message === 'invalid-upload-field') throw new VaultError('invalid-key')
  return { kind: 'network-error' }
}

/**
 * Sends a recording's M4A from disk to the backend, one attempt per call. It sends only the owner's file, only to the
 * core's own backend, and only with the core's own current token.
 */
export function createDesktopRecordingStreamUploader({ disk, locks, apiBaseUrl, getToken }: StreamUploaderOptions) {
  const jobs = createJobTable<string>()
  const apiBase = normalizeApiBase(apiBaseUrl)
  let authGeneration = 0

  async function isAuthCurrent(request: StreamUploadRequest): Promise<boolean> {
    if (apiBase === null || apiBase !== normalizeApiBase(request.apiBaseUrl)) return false
    const token = await getToken().catch((cause) =>
      disk.warn('Failed to read auth token for recording stream upload', cause),
    )
    return token === request.token
  }

  async function resolveSourceFile({ source, owner }: StreamUploadRequest): Promise<string> {
    const { recordingId } = source
    if (locks.isCapturing(recordingId)) throw new VaultError('lock-conflict')
    await assertRecordingOwner(mediaFilesOn(disk), recordingId, owner)
    if (source.kind === 'recording-m4a') return disk.layout.m4a(recordingId)
    return findNewestRestoreOutput(disk, disk.layout.restorePrefix(recordingId, source.restoreId))
  }

  async function sendFile(
    file: FileHandle,
    { token, headers, noteId, fileId, expectedByteLength }: StreamUploadRequest,
    hooks: UploadCallbacks & Pick<MultipartUploadOptions, 'signal' | 'onBodyFlushed'>,
  ): Promise<StreamUploadResult> {
    const before = await file.stat()
    if (!before.isFile() || before.size === 0) throw new VaultError('not-found')
    if (before.size !== expectedByteLength) throw new VaultError('corrupted')
    const fields = Object.entries({ type: 'audio', noteId, fileId }).map(([name, value]) => ({ name, value }))
    const upload = { url: `${apiBase}/file/upload`, file, size: before.size, token, headers, fields }
    const result = await uploadMultipartFileFromDisk({ ...upload, fileName: 'recording.m4a', ...hooks }).then(
      (response): StreamUploadResult => ({ kind: 'http', ...response }),
      toNetworkError,
    )
    if (result.kind !== 'http') return result
    const after = await file.stat()
    if (after.size !== before.size || after.mtimeMs !== before.mtimeMs) throw new VaultError('corrupted')
    return result
  }

  async function attempt(
    request: StreamUploadRequest,
    callbacks: UploadCallbacks,
    signal: AbortSignal,
  ): Promise<StreamUploadResult> {
    if (!(await isAuthCurrent(request))) return { kind: 'auth-mismatch' }
    const sourceFile = await resolveSourceFile(request)
    // The disk slot is given back when the body is written, not when a slow server has answered.
    const onBodyFlushed = await disk.bulkIo.acquire(signal)
    return disk.fs
      .withFile(sourceFile, 'read', (file) => sendFile(file, request, { ...callbacks, signal, onBodyFlushed }))
      .finally(onBodyFlushed)
  }

  async function sendAttempt(
    ownerId: string,
    request: StreamUploadRequest,
    callbacks: UploadCallbacks,
  ): Promise<VaultResult<StreamUploadResult>> {
    const signal = jobs.register(request.uploadId, ownerId)
    if (signal === null) return vaultErr('invalid-key')
    const generation = authGeneration
    const result = await toVaultResult(() => attempt(request, callbacks, signal))
    jobs.release(request.uploadId)
    if (generation !== authGeneration) return vaultOk({ kind: 'auth-mismatch' })
    return signal.aborted ? vaultOk({ kind: 'aborted' }) : result
  }

  return {
    sendAttempt,
    abortUpload: jobs.abort,
    cancelOwner: jobs.abortOwner,
    /** Ends every running attempt with "auth-mismatch". */
    invalidate(): void {
      authGeneration += 1
      jobs.abortAll()
    },
  }
}
