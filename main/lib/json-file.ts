import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { readFile, rename, rm, writeFile } from 'node:fs/promises'

// Without the flush a power cut could leave the new name on a file whose content was never written.
const WRITE_OPTIONS = { flush: true, mode: 0o600 }

/** The members of a small JSON file. One that is missing or damaged has none. */
export function readJsonFile(path: string): Record<string, unknown> {
  try {
    return { ...JSON.parse(readFileSync(path, 'utf8')) }
  } catch {
    return {}
  }
}

/**
 * Replaces a small file in one step: a crash or a full disk leaves either the old content or the new one. An unchanged
 * file is not written. Two writes of one file must not overlap: queue them.
 */
export async function replaceFile(path: string, content: string | Uint8Array): Promise<void> {
  const current = await readFile(path).catch(() => null)
  if (current?.equals(Buffer.from(content))) return
  const temporary = `${path}.tmp`
  try {
    await writeFile(temporary, content, WRITE_OPTIONS)
    await rename(temporary, path)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}

/** `replaceFile` for callers that cannot wait, such as a window that is closing. */
export function replaceFileSync(path: string, text: string): void {
  if (readTextSync(path) === text) return
  const temporary = `${path}.tmp`
  try {
    writeFileSync(temporary, text, WRITE_OPTIONS)
    renameSync(temporary, path)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}

/** Null for a file that cannot be read. */
export function readTextSync(path: string): string | null {
  try {
    return readFileSync(path, 'utf8')
  } catch {
    return null
  }
}
