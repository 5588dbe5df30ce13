import Database from 'libsql'

/** Returns the function that unlocks it, or null when another process has the lock. The system unlocks it after a crash. */
export function lockFile(file: string): (() => void) | null {
  const lock = new Database(file)
  try {
    lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
    return () => void lock.close()
  } catch (error) {
    lock.close()
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error
    return null
  }
}
