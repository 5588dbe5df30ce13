import { execFile } from 'node:child_process'
import path from 'node:path'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import type { StoredFile } from '../files/file-store'

const MAX_LENGTH = 400_000
const TIMEOUT_MS = 20_000
const MAX_RECENT = 20

/** Stored files never change, and the next question is mostly about the same ones. */
const recentTexts = new Map<string, Promise<string | null>>()

/** What stands in a stored file. Null when nothing there can be read, as in a picture. */
export function readDocument(
  { store, fileReader }: Pick<BackendServices, 'store' | 'fileReader'>,
  account: Account,
  { storedAs, name, mimeType }: StoredFile,
): Promise<string | null> | null {
  if (fileReader === undefined) return null
  const location = path.join(store.fileFolderOf(account.name), storedAs)
  const known = recentTexts.get(location)
  if (known !== undefined) return known
  const options = { timeout: TIMEOUT_MS, killSignal: 'SIGKILL', maxBuffer: 10 * MAX_LENGTH } as const
  const text = new Promise<string | null>((resolve) => {
    execFile(process.execPath, [fileReader, location, name, mimeType, String(MAX_LENGTH)], options, (error, output) =>
      resolve(error === null ? (JSON.parse(output) as string | null) : null),
    )
  })
  recentTexts.set(location, text)
  const [oldest] = recentTexts.keys()
  if (recentTexts.size > MAX_RECENT && oldest !== undefined) recentTexts.delete(oldest)
  return text
}
