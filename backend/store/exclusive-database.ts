import Database from 'libsql'

/**
 * Opens the file, or makes it, for this process alone. Its log then needs no index that is mapped into the memory, which
 * a full disk can have no room for: the system ends a process that writes there.
 */
export function openExclusively(file: string): Database.Database {
  const db = new Database(file)
  // A server that is just ending may still have it.
  db.pragma('busy_timeout = 3000')
  db.pragma('locking_mode = EXCLUSIVE')
  return db
}

export function closeExclusive(db: Database.Database): void {
  try {
    // Closing alone keeps the lock until the statements are garbage. This also leaves a single file behind.
    db.pragma('journal_mode = DELETE')
    db.pragma('locking_mode = NORMAL')
    db.prepare('PRAGMA user_version').get()
  } catch {
    // It is damaged, or the disk is full. What is committed stays in the log.
  }
  db.close()
}
