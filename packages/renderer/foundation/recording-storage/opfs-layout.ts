import { isSafeAssetId, isSafeRecordingId } from '#shared/recording-domain/storage/vault-ids'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { isOutdatedFileError, unlessMissing } from './opfs-errors'

/*
 * The browser's private file store, laid out like the core's vault. Only the JSON records differ: each is a pair of
 * slots, because this store cannot replace a file at once.
 *
 *     recording-obligations.v1.{a,b}.bin, owner-<environment>-<credential hash>.{a,b}.bin
 *     .tmp/                               outputs that are being written, and restored audio
 *     local-<uuid>/pcm.bin, audio.m4a, manifest.{a,b}.bin, other records, assets/<uuid>.bin
 */
export const PCM_FILE = 'pcm.bin'
export const M4A_FILE = 'audio.m4a'
export const ASSETS_DIRECTORY = 'assets'
export const ASSET_SUFFIX = '.bin'
const SCRATCH_DIRECTORY = '.tmp'
const READ_ATTEMPTS = 5

type Directory = FileSystemDirectoryHandle

export async function openRoot(): Promise<Directory> {
  // Pages without a secure origin have no store. Without locks, two of them could write the same recording.
  if (navigator.storage?.getDirectory === undefined || navigator.locks === undefined) {
    throw new VaultError('storage-unavailable')
  }
  return navigator.storage.getDirectory()
}

export async function openScratchDirectory(): Promise<Directory> {
  return (await openRoot()).getDirectoryHandle(SCRATCH_DIRECTORY, { create: true })
}

function assertRecordingId(recordingId: string): void {
  if (!isSafeRecordingId(recordingId)) throw new VaultError('invalid-key')
}

export async function findRecordingDirectory(recordingId: string): Promise<Directory | null> {
  assertRecordingId(recordingId)
  return unlessMissing((await openRoot()).getDirectoryHandle(recordingId))
}

export async function createRecordingDirectory(recordingId: string): Promise<Directory> {
  assertRecordingId(recordingId)
  return (await openRoot()).getDirectoryHandle(recordingId, { create: true })
}

export function assetFileName(assetId: string): string {
  if (!isSafeAssetId(assetId)) throw new VaultError('invalid-key')
  return assetId + ASSET_SUFFIX
}

export async function findAssetsDirectory(recordingId: string): Promise<Directory | null> {
  const directory = await findRecordingDirectory(recordingId)
  return directory && unlessMissing(directory.getDirectoryHandle(ASSETS_DIRECTORY))
}

/** The file as it is now. It can no longer be read once somebody has written to it. */
export async function findFile(directory: Directory | null, name: string): Promise<File | null> {
  const handle = directory && (await unlessMissing(directory.getFileHandle(name)))
  return handle && unlessMissing(handle.getFile())
}

/** Reads part of a file that may be growing. Null when there is no such file, or no longer. */
export async function readFileRange(
  directory: Directory | null,
  name: string,
  locate: (file: File) => readonly [start: number, end: number],
): Promise<Uint8Array<ArrayBuffer> | null> {
  for (let attempt = 1; ; attempt += 1) {
    const file = await findFile(directory, name)
    if (file === null) return null
    try {
      const bytes = await unlessMissing(file.slice(...locate(file)).arrayBuffer())
      return bytes && new Uint8Array(bytes)
    } catch (cause) {
      // A write came between the opening and the read.
      if (attempt === READ_ATTEMPTS || !isOutdatedFileError(cause)) throw cause
    }
  }
}

/** Also succeeds when there is nothing of that name. */
export async function removeEntry(
  directory: Directory | null,
  name: string,
  options?: FileSystemRemoveOptions,
): Promise<void> {
  await unlessMissing(directory?.removeEntry(name, options) ?? Promise.resolve())
}
