/*
 * Sends one stored M4A file to the backend as form data and turns the outcome into a result kind.
 * An attempt checks the token, then that no capture is running, then the owner, and only after
 * that looks up the file and compares its size with the one the caller expects. A stale token is
 * an ordinary result, while the other refusals are thrown as VaultError for the outer wrapper to
 * convert. The transfer itself stays tied to the token it began with.
 */
import { UploadNetworkError } from '#renderer/data/notes/upload-errors'
import { sendForm } from '#renderer/data/notes/upload-file'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { toVaultResult } from '#renderer/foundation/recording-storage/opfs-errors'
import {
  findFile,
  findRecordingDirectory,
  M4A_FILE,
  openScratchDirectory,
} from '#renderer/foundation/recording-storage/opfs-layout'
import { restoreFilePrefix } from '#renderer/foundation/recording-storage/transcode-output'
import { currentAccessToken, subscribeAccount } from '#renderer/foundation/session/session'
import type { StreamUploadResult } from '#shared/ipc/recording-vault'
import { assertRecordingOwner, type MediaFiles } from '#shared/recording-domain/storage/media-plan'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient, UploadObserver } from '../vault-client'
import type { BrowserLocks } from './browser-locks'

type UploadRequest = Parameters<RecordingVaultClient['streamUploadAttempt']>[0]

async function findNewestRestoreOutput(prefix: string): Promise<File | null> {
  let newest: File | null = null
  for await (const entry of (await openScratchDirectory()).values()) {
    if (!(entry instanceof FileSystemFileHandle) || !entry.name.includes(prefix)) continue
    const file = await entry.getFile()
    // On equal times the entry seen later wins. Starting from 0 lets the first match count even if
    // its time is 0.
    if (file.lastModified >= (newest?.lastModified ?? 0)) newest = file
  }
  return newest
}

async function findSource({ source }: UploadRequest): Promise<File> {
  const { recordingId } = source
  const file =
    source.kind === 'recording-m4a'
      ? await findFile(await findRecordingDirectory(recordingId), M4A_FILE)
      : await findNewestRestoreOutput(restoreFilePrefix(recordingId, source.restoreId))
  // An empty file counts as missing for both kinds of source, so a zero-byte upload never starts.
  if (file === null || file.size === 0) throw new VaultError('not-found')
  return file
}

/** Ends with the session in which the upload began. */
async function sendWhileSignedIn(token: string, form: FormData, observer: UploadObserver): Promise<StreamUploadResult> {
  const session = new AbortController()
  const signal = AbortSignal.any([session.signal, ...(observer.signal ? [observer.signal] : [])])
  // A notification that leaves the token unchanged does not end the upload; a different or absent
  // token does.
  const unsubscribe = subscribeAccount(() => currentAccessToken() !== token && session.abort())
  try {
    const { onTransferStarted } = observer
    const { status, responseText } = await sendForm(token, form, observer.onProgress, { signal, onTransferStarted })
    return { kind: 'http', status, body: responseText }
  } catch (error) {
    // This must come before the abort check: an account change also surfaces as an abort, and
    // would otherwise be reported as the caller's own cancellation.
    if (session.signal.aborted) return { kind: 'auth-mismatch' }
    if (isAbortError(error)) return { kind: 'aborted' }
    if (error instanceof UploadNetworkError) return { kind: 'network-error' }
    throw error
  } finally {
    unsubscribe()
  }
}

/** Sends a recording's M4A file to the backend, one attempt per call. The browser reads it from disk as it goes. */
export function createBrowserUploader(files: MediaFiles, locks: Pick<BrowserLocks, 'isCapturing'>) {
  async function attempt(request: UploadRequest, observer: UploadObserver): Promise<StreamUploadResult> {
    const { token, owner, noteId, fileId, expectedByteLength } = request
    const { recordingId } = request.source
    if (token !== currentAccessToken()) return { kind: 'auth-mismatch' }
    if (await locks.isCapturing(recordingId)) throw new VaultError('lock-conflict')
    await assertRecordingOwner(files, recordingId, owner)
    const file = await findSource(request)
    if (file.size !== expectedByteLength) throw new VaultError('corrupted')

    const form = new FormData()
    for (const [name, value] of Object.entries({ type: 'audio', noteId, fileId })) {
      // An empty noteId or fileId is left out of the form instead of being sent as an empty field.
      if (value !== '') form.append(name, value)
    }
    form.append('file', new File([file], 'recording.m4a', { type: 'audio/mp4' }))
    return sendWhileSignedIn(token, form, observer)
  }

  return (request: UploadRequest, observer: UploadObserver = {}) => toVaultResult(() => attempt(request, observer))
}
