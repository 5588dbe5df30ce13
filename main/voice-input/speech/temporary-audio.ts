import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import path from 'node:path'

/** Gives a name for a passing audio file of each kind, and removes whatever was written there in every case. */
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
