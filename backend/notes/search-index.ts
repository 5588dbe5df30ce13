import { rmSync } from 'node:fs'
import Database from 'libsql'

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS versions (id INTEGER PRIMARY KEY, version INTEGER NOT NULL);
  CREATE VIRTUAL TABLE IF NOT EXISTS texts USING fts5(
    content, tokenize = 'trigram case_sensitive 1', content = '', contentless_delete = 1
  );
  CREATE VIRTUAL TABLE IF NOT EXISTS pairs USING fts5(
    content, tokenize = 'ascii', content = '', contentless_delete = 1, detail = none, prefix = 4
  );`
const TABLES = ['texts', 'pairs'] as const
/** Changes with what is indexed of a note and with how it is folded, so that an older index is made anew. */
const CONTENT_VERSION = 10
/** So much of the index is written anew at once. */
const PURGED_PAGES = 16

export interface IndexedText {
  readonly id: number
  /** Any number that changes with the text. */
  readonly version: number
  /** Folded. */
  readonly text: string
}

export type SearchIndex = ReturnType<typeof openSearchIndex>

/**
 * Finds texts by parts of their words. Three letters in a row are found by SQLite's index for that. Shorter words, as
 * Chinese and Japanese have them, are found by the pairs of letters that a text contains.
 */
export function openSearchIndex(file: string) {
  const db = new Database(file)
  db.pragma('journal_mode = WAL')
  db.pragma('synchronous = NORMAL')
  db.pragma('secure_delete = ON')
  const [contentVersion] = db.prepare('PRAGMA user_version').raw().get() as [number]
  if (contentVersion !== CONTENT_VERSION) {
    for (const table of ['versions', ...TABLES]) db.exec(`DROP TABLE IF EXISTS ${table}`)
    db.exec('VACUUM')
    db.pragma(`user_version = ${CONTENT_VERSION}`)
  }
  db.exec(SCHEMA)
  const versions = new Map(db.prepare('SELECT id, version FROM versions').raw().all() as [number, number][])
  const putVersion = db.prepare('INSERT INTO versions VALUES (?, ?)')
  const removeVersion = db.prepare('DELETE FROM versions WHERE id = ?')
  const [texts, pairs] = TABLES.map((table) => ({
    remove: db.prepare(`DELETE FROM ${table} WHERE rowid = ?`),
    add: db.prepare(`INSERT INTO ${table} (rowid, content) VALUES (?, ?)`),
    find: db.prepare(`SELECT rowid FROM ${table} WHERE ${table} MATCH ?`).raw(),
    merge: db.prepare(`INSERT INTO ${table} (${table}, rank) VALUES ('merge', ?)`),
  })) as [Table, Table]

  function findAll({ find }: Table, terms: readonly string[]): Set<number> | null {
    return terms.length === 0 ? null : new Set((find.all(terms.join(' AND ')) as [number][]).flat())
  }

  function removeText(id: number): void {
    for (const table of [texts, pairs]) table.remove.run(id)
  }

  function forget(id: number): void {
    removeVersion.run(id)
    versions.delete(id)
  }

  const countChanges = db.prepare('SELECT total_changes()').raw()
  /** They keep their versions until they are purged, and so are removed again after a restart. */
  const removed = new Set<number>()
  let isPurging = false

  return {
    ids: () => [...versions.keys()],

    remove(id: number): void {
      removeText(id)
      removed.add(id)
      isPurging = false
    },

    /**
     * A removed text could still be read in the file until the whole index is written anew. This does a part of it, and
     * returns whether there is more to do.
     */
    purge(): boolean {
      if (removed.size === 0) return false
      const [before] = countChanges.get() as [number]
      // A negative number begins, and each step that finds nothing to do counts as one change.
      for (const { merge } of [texts, pairs]) merge.run(isPurging ? PURGED_PAGES : -PURGED_PAGES)
      const [after] = countChanges.get() as [number]
      const isDone = isPurging && after - before <= TABLES.length
      isPurging = !isDone
      if (!isDone) return true
      removed.forEach(forget)
      removed.clear()
      db.pragma('wal_checkpoint(TRUNCATE)')
      return false
    },

    has: (id: number, version: number) => versions.get(id) === version,

    put({ id, version, text }: IndexedText): void {
      db.exec('BEGIN')
      removeText(id)
      forget(id)
      removed.delete(id)
      texts.add.run(id, text)
      pairs.add.run(id, [...pairsOf(text)].join(' '))
      putVersion.run(id, version)
      db.exec('COMMIT')
      versions.set(id, version)
    },

    /** The ids of the texts that contain all these folded words. */
    find(words: readonly string[]): ReadonlySet<number> {
      const isLong = (word: string) => [...word].length >= 3
      const quote = (word: string) => `"${word.replaceAll('"', '""')}"`
      const byText = findAll(texts, words.filter(isLong).map(quote))
      const byPairs = findAll(pairs, words.filter((word) => !isLong(word)).flatMap(pairQueriesOf))
      if (byText === null || byPairs === null) return byText ?? byPairs ?? new Set()
      return new Set([...byText].filter((id) => byPairs.has(id)))
    },

    close(): void {
      try {
        // Leaves a single file behind.
        db.pragma('journal_mode = DELETE')
      } catch {
        // A damaged index is deleted anyway, and on a full disk the changes stay beside it.
      }
      db.close()
    },
  }
}

interface Table {
  readonly remove: Database.Statement
  readonly add: Database.Statement
  readonly find: Database.Statement
  readonly merge: Database.Statement
}

export function removeSearchIndex(file: string): void {
  for (const ending of ['', '-wal', '-shm']) rmSync(file + ending, { force: true })
}

const hexOf = (text: string, at: number) => (text.charCodeAt(at) || 32).toString(16).padStart(4, '0')

function pairsOf(text: string): Set<string> {
  const codes = new Set<number>()
  for (let at = 0; at < text.length; at += 1) {
    const code = text.charCodeAt(at)
    if (code > 32) codes.add(code * 0x10000 + (text.charCodeAt(at + 1) || 32))
  }
  return new Set([...codes].map((code) => code.toString(16).padStart(8, '0')))
}

/** One letter is found by the pairs that start with it. */
function pairQueriesOf(word: string): string[] {
  if (word.length === 1) return [`"${hexOf(word, 0)}" *`]
  return Array.from({ length: word.length - 1 }, (_, at) => `"${hexOf(word, at)}${hexOf(word, at + 1)}"`)
}
