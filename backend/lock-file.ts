import { rmSync } from 'node:fs'
import Database from 'libsql'

/** Returns the function that unlocks it, or null when another process has the lock. The system unlocks it after a crash. */
export function lockFile(file: string): (() => void) | null {
  const lock = new Database(file)
  try {
    lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
    return () => void lock.close()
  } catch (error) {
    lock.close()
    const { code } = error as { code?: string }
    if (code === 'SQLITE_BUSY') return null
    if (code !== 'SQLITE_NOTADB') throw error
    // It is damaged, and holds nothing.
    rmSync(file)
    return lockFile(file)
  }
}
