import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import path from 'node:path'

/** Provides paths for temporary audio files and always removes them afterwards. */
export async function withTemporaryAudio<Result>(
  directory: string,
  use: (pathOf: (extension: 'wav' | 'm4a') => string) => Promise<Result>,
): Promise<Result> {
  const base = path.join(directory, `tessaloom-${randomUUID()}`)
  try {
    return await use((extension) => `${base}.${extension}`)
  } finally {
    await Promise.all(['wav', 'm4a'].map((extension) => rm(`${base}.${extension}`, { force: true }).catch(() => {})))
  }
}
