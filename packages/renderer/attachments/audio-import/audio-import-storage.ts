const DIRECTORY_NAME = 'audio-import'
const MAX_AGE_MS = 24 * 3_600_000

const lockNameOf = (fileName: string) => `tessaloom.audio-import:${fileName}`

/** Null where the page has no private file store. */
export async function openAudioImportDirectory(): Promise<FileSystemDirectoryHandle | null> {
  try {
    return await (await navigator.storage.getDirectory()).getDirectoryHandle(DIRECTORY_NAME, { create: true })
  } catch {
    return null
  }
}

/** A file that is missing or still open is left to the sweep. */
export async function removeAudioImportFile(directory: FileSystemDirectoryHandle | null, name: string): Promise<void> {
  await directory?.removeEntry(name).catch(() => {})
}

/** Keeps the sweeps of all windows away from the file until the result is called. */
export function reserveAudioImportFile(name: string): Promise<() => void> {
  return new Promise((resolve, reject) => {
    navigator.locks.request(lockNameOf(name), () => new Promise<void>((release) => resolve(release))).catch(reject)
  })
}

/** Removes what a crashed or closed window left behind. */
export async function sweepAudioImportDirectory(): Promise<void> {
  const directory = await openAudioImportDirectory()
  for await (const entry of directory?.values() ?? []) {
    await navigator.locks.request(lockNameOf(entry.name), { ifAvailable: true }, async (lock) => {
      if (lock === null || !(entry instanceof FileSystemFileHandle)) return
      if (Date.now() - (await entry.getFile()).lastModified > MAX_AGE_MS)
        await removeAudioImportFile(directory, entry.name)
    })
  }
}
