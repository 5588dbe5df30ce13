/*
 * Runs the account store on real temporary folders, harms their files or moves the clock, and
 * opens them again to see what comes back. The state that a store still holds in memory serves as
 * the expected value for the one opened after it. What the user is told counts as a result too, so
 * console errors are caught and matched. Stores are often left open while their folder is copied,
 * which gives the files as a killed process would leave them.
 */
import {
  cpSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { crc32 } from 'node:zlib'
import Database from 'libsql'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createRecord } from '../account/account-data'
import { createAccountStore } from '../account/account-store'
import { toLine } from './record-line'

interface Data {
  notes: Record<string, string>
  topics: string[]
}

/**
 * One spy for the whole file, emptied before each test, so that `said` holds the messages of the
 * running test alone.
 */
const terminal = vi.spyOn(console, 'error')
beforeEach(() => {
  terminal.mockReset().mockImplementation(() => {})
})
const said = () => terminal.mock.calls.flat().join('\n')

function createFolder(): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-folder-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/**
 * The hook closes the store again even where the test has done so, so `close` has to bear a second
 * call.
 */
function open(folder: string, copyName?: string) {
  const createAccountData = () => ({ notes: createRecord(), topics: [] }) satisfies Data as never
  const store = createAccountStore({ folder, copyName, createAccountData, seed() {} })
  onTestFinished(store.close)
  const data = () => store.open('ann').data as unknown as Data
  return {
    ...store,
    // A detached copy, so that later changes to the store do not alter a value that a test has
    // kept. Some tests call it after `close`, so it must not need the files.
    read: () => JSON.parse(JSON.stringify(data())) as Data,
    change(make: (data: Data) => void): void {
      const call = store.beginChange()
      make(data())
      call.commit()
    },
  }
}

/**
 * The recursive listing also names folders such as `copies`, which cannot be harmed like a file.
 */
const listFiles = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
    statSync(path.join(folder, name)).isFile(),
  )

/**
 * Turns one bit over at a fraction of the length. In a file of 1001 bytes, 0.5 gives byte 500, and
 * 500 % 8 = 4 flips the bit of value 16. 0 is the first byte and 1 the last.
 */
function flip(file: string, at: number): void {
  const bytes = readFileSync(file)
  const place = Math.floor(at * (bytes.length - 1))
  bytes[place] = (bytes[place] ?? 0) ^ (1 << (place % 8))
  writeFileSync(file, bytes)
}

/**
 * Eleven harms: deleted, emptied, cut to 60 percent, and eight single flipped bits from the first
 * byte to the last.
 */
const HARMS: readonly ((file: string) => void)[] = [
  (file) => rmSync(file),
  (file) => truncateSync(file),
  (file) => truncateSync(file, Math.floor(statSync(file).size * 0.6)),
  ...[0, 0.002, 0.1, 0.3, 0.5, 0.7, 0.9, 1].map((at) => (file: string) => flip(file, at)),
]

test('nothing is lost when any one file is damaged, cut or deleted', () => {
  const folder = createFolder()
  const first = open(folder)
  // The first twenty notes take 4000 bytes each, since the letter has two in UTF-8, so the harms
  // below have more than a few short lines to hit.
  for (let number = 0; number < 20; number += 1)
    first.change(({ notes }) => Object.assign(notes, { [number]: 'é'.repeat(2000) }))
  first.close()
  const store = open(folder)
  const [token, ended] = [store.signIn('ann'), store.signIn('ann')]
  // Each round writes one note and deletes the one ten before it. Notes 0 to 19 are gone at the
  // end and 20 to 29 are left, so a recovery that missed a deletion would show as well.
  for (let number = 10; number < 30; number += 1) {
    store.change(({ notes, topics }) => {
      notes[number] = `Note ${number}`
      delete notes[number - 10]
      topics.unshift(`Topic ${number}`)
    })
  }
  store.signOut(ended)
  const files = listFiles(folder)
  // A fixed count, so that a new kind of file cannot go untested unnoticed. With eleven harms
  // each, four files make 44 rounds.
  expect(files).toHaveLength(4)

  for (const file of files) {
    for (const harm of HARMS) {
      const killed = createFolder()
      cpSync(folder, killed, { recursive: true })
      harm(path.join(killed, file))
      terminal.mockClear()
      const next = open(killed)
      expect(next.read()).toEqual(store.read())
      expect([next.accountOf(token)?.name, next.accountOf(ended)]).toEqual(['ann', null])
      // Either the harm did not matter and nothing is said, or the message names the damage and
      // says that nothing is missing.
      expect(said()).toMatch(/^$|(damaged|gone)\.\n.*\nNothing is missing/)
      next.close()
      // Everything is kept twice again.
      rmSync(path.join(killed, 'notes.db'))
      expect(open(killed).read()).toEqual(store.read())
    }
  }
})

test('a long note that is saved again and again does not fill the disk, and nothing else is left out', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const folder = createFolder()
  const store = open(folder)
  store.change(({ notes }) => Object.assign(notes, { short: 'Short', deleted: 'Deleted' }))
  store.change(({ notes }) => delete notes.deleted)
  for (let time = 10; time < 50; time += 1) {
    // Forty notes of 1,000,000 characters append about 40 MB to the journal, which is past the 32
    // MiB from which it may be shortened. The clock is moved on after each, so that timers of the
    // store can run in between.
    store.change(({ notes }) => Object.assign(notes, { long: String(time).repeat(500_000) }))
    vi.advanceTimersByTime(1000)
  }
  const sizes = listFiles(folder).map((name) => statSync(path.join(folder, name)).size)
  expect(Math.max(...sizes)).toBeLessThan(20_000_000)
  store.close()
  rmSync(path.join(folder, 'notes.db'))
  // Without the main file, the notes have to come from the copy and the shortened journal. The
  // line that deletes `deleted` must have survived the shortening for this to match.
  expect(open(folder).read()).toEqual(store.read())
})

test('what is missing is counted when two files are damaged, where anything tells', () => {
  const folder = createFolder()
  const store = open(folder)
  for (const name of ['a', 'b', 'c']) store.change(({ notes }) => Object.assign(notes, { [name]: name }))
  store.close()
  const journal = listFiles(folder).find((name) => name.endsWith('.journal')) ?? ''
  const lines = readFileSync(path.join(folder, journal), 'utf8')
  // One changed letter makes the line of note b unsound while its length stays the same. The lines
  // of a and c must still be read.
  writeFileSync(path.join(folder, journal), lines.replace('"b",null', '"x",null'))
  rmSync(path.join(folder, 'notes.db'))
  expect(open(folder).read().notes).toEqual({ a: 'a', c: 'c' })
  expect(said()).toMatch(/may be missing: 1$/)

  const next = open(createFolder())
  next.change(({ notes }) => Object.assign(notes, { a: 'a' }))
  next.close()
  // Names are relative to the folder, so `^notes` matches the main file but not the copies under
  // `copies/`. Only a copy from before the change is left, and nothing tells how many changes
  // followed it.
  for (const name of listFiles(next.folder)) if (/\.journal$|^notes/.test(name)) rmSync(path.join(next.folder, name))
  expect(open(next.folder).read().notes).toEqual({})
  expect(said()).toMatch(/What could not be read is as it was in that copy, or missing/)
})

test.each(['overwritten', 'deleted', 'deleted with its folder'])(
  'nothing is lost when the database is %s while it is in use',
  (harm) => {
    // The store gets a folder inside the temporary one, so that the last case can delete it whole.
    const folder = path.join(createFolder(), 'notes')
    const store = open(folder)
    const token = store.signIn('ann')
    store.change(({ notes }) => Object.assign(notes, { a: 'a'.repeat(50_000) }))
    const file = path.join(folder, 'notes.db')
    if (harm === 'overwritten') writeFileSync(file, Buffer.alloc(40_000, 1))
    else rmSync(harm === 'deleted' ? file : folder, { recursive: true })
    // This change comes after the harm, and the store has to bring back the earlier note and the
    // session along with it.
    store.change(({ notes }) => Object.assign(notes, { b: 'b' }))
    store.close()
    const next = open(folder)
    expect(next.read()).toEqual(store.read())
    expect(next.accountOf(token)?.name).toBe('ann')
  },
)

test('a bit that flips on the disk while the database is open is in no copy, and nothing is lost', () => {
  vi.useFakeTimers({ now: new Date(2030, 0, 1, 12) })
  onTestFinished(() => void vi.useRealTimers())
  const folder = createFolder()
  const store = open(folder)
  // More than is kept in memory of the file.
  for (let number = 0; number < 100; number += 1) {
    // Ten notes of 50,000 characters and ninety of 100,000 make 9.5 MB.
    store.change(({ notes }) => Object.assign(notes, { [number]: String(number).repeat(50_000) }))
  }
  vi.advanceTimersByTime(10_000)
  for (const at of [0.1, 0.3, 0.5]) flip(path.join(folder, 'notes.db'), at)
  // Eight further days with changes are one more than the seven whose copies are kept, so a copy
  // from before the damage cannot be what saves the notes.
  for (let day = 2; day < 10; day += 1) {
    store.change(({ topics }) => topics.push(`Day ${day}`))
    vi.advanceTimersByTime(24 * 3_600_000)
  }
  store.close()
  expect(open(folder).read()).toEqual(store.read())
  // The pattern allows exactly two lines, so the damage is told once and not again on later days
  // or at the next start.
  expect(said()).toMatch(/^What is left of it.*\nThe database with your notes was damaged .*anew, with all of them\.$/)
})

test('who goes back to a copy, by name or by hand, can go forward again', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2030, 0, 1, 12) })
  onTestFinished(() => void vi.useRealTimers())
  const folder = createFolder()
  // Opens the store at noon of that day in January, optionally from a copy, and closes it without
  // a change.
  function use(day: number, copyName?: string): Data {
    vi.setSystemTime(new Date(2030, 0, day, 12))
    const store = open(folder, copyName)
    const found = store.read()
    store.close()
    return found
  }
  const store = open(folder)
  const [token, ended] = [store.signIn('ann'), store.signIn('ann')]
  store.change(({ notes }) => Object.assign(notes, { first: 'Monday' }))
  store.close()
  const monday = use(2)
  const tuesday = open(folder)
  tuesday.change(({ notes, topics }) => {
    notes.second = 'Tuesday'
    topics.push('Tuesday')
  })
  tuesday.signOut(ended)
  const latest = tuesday.read()
  tuesday.close()

  // The days are listed newest first.
  expect(() => open(folder, '2029-12-24')).toThrow(/no copy of 2029-12-24.*2030-01-02, 2030-01-01/)
  // A day stands for its first copy, which is from before the changes of Tuesday.
  expect(use(2, '2030-01-02')).toEqual(monday)
  // Takes the name from the first hint in the output, which is why the spy is cleared before the
  // second way back.
  const forward = () => /--copy (\S+)/.exec(said())?.[1]
  expect(use(2, forward())).toEqual(latest)

  terminal.mockClear()
  // The copy put in place by hand is the one without letters after its number. It replaces the
  // main file while the journals stay.
  const copy = listFiles(folder).find((name) => /01-02-\d+\.db$/.test(name)) ?? ''
  renameSync(path.join(folder, copy), path.join(folder, 'notes.db'))
  expect(use(3)).toEqual(monday)
  // A later start must not apply the changes of Tuesday by itself either.
  expect(use(9)).toEqual(monday)
  expect(use(9, forward())).toEqual(latest)
  const last = open(folder)
  expect([last.accountOf(token)?.name, last.accountOf(ended)]).toEqual(['ann', null])
})

/** As an earlier version wrote it. */
function writeFormer(file: string, notes: Record<string, string>): Database.Database {
  const db = new Database(file)
  // Without checkpoints the rows stay in the log beside the file, so a folder copied while this is
  // open looks like that of a killed process.
  db.exec(`PRAGMA journal_mode = WAL; PRAGMA wal_autocheckpoint = 0;
    CREATE TABLE records (
      id INTEGER PRIMARY KEY, account TEXT NOT NULL, field TEXT NOT NULL, key TEXT, place REAL,
      checksum INTEGER NOT NULL, value TEXT NOT NULL
    );
    CREATE TABLE sessions (token TEXT PRIMARY KEY, account TEXT) WITHOUT ROWID;
    INSERT INTO sessions VALUES ('token', 'ann'), ('revoked', NULL);
    PRAGMA user_version = 1`)
  const put = db.prepare("INSERT INTO records VALUES (NULL, 'ann', 'notes', ?, NULL, ?, ?)")
  // The checksum is that of the JSON text, as `readFormerRecords` expects it.
  for (const [key, text] of Object.entries(notes)) put.run(key, crc32(JSON.stringify(text)), JSON.stringify(text))
  return db
}

test('a folder of an earlier version is taken over, also after a kill or damage, and stays as a copy', () => {
  const [folder, killed, damaged] = [createFolder(), createFolder(), createFolder()]
  const notes = { a: 'é'.repeat(9000), b: 'Birds' }
  const db = writeFormer(path.join(folder, 'notes.db'), notes)
  cpSync(folder, killed, { recursive: true })
  const store = open(killed)
  expect(store.read().notes).toEqual(notes)
  expect([store.accountOf('token')?.name, store.accountOf('revoked')]).toEqual(['ann', null])
  store.close()
  expect(said()).toBe('')
  const kept = new Database(path.join(killed, listFiles(killed).find((name) => name.includes('version-1')) ?? ''))
  expect(kept.prepare('SELECT count(*) AS count FROM records').get()).toMatchObject({ count: 2 })
  kept.close()

  // Moves the log into the main file, so that copying `notes.db` alone takes all the rows along.
  db.pragma('wal_checkpoint(TRUNCATE)')
  db.close()
  // A copy named by its day alone, as earlier versions did. It counts as number -1 and so sorts
  // behind numbered ones.
  for (const name of ['notes.db', 'copies/notes-2030-01-01.db']) {
    cpSync(path.join(folder, 'notes.db'), path.join(damaged, name))
  }
  flip(path.join(damaged, 'notes.db'), 0.6)
  expect(open(damaged).read().notes).toEqual(notes)
  expect(said()).toMatch(/copy of 2030-01-01.*\nWhat could not be read is as it was in that copy/)
})

test('a database of a newer version stays as it is', () => {
  const folder = createFolder()
  const store = open(folder)
  store.change(({ notes }) => Object.assign(notes, { a: 'a' }))
  store.close()
  const file = path.join(folder, 'notes.db')
  const newer = new Database(file)
  // Both places get the version, since the state row decides and `user_version` only counts where
  // that row cannot be read.
  newer.prepare('REPLACE INTO records VALUES (?, ?)').run(0, toLine([9, 0, 1000]))
  newer.exec('PRAGMA user_version = 1000')
  newer.close()
  const before = readFileSync(file)
  expect(() => open(folder)).toThrow(/newer version/)
  expect(readFileSync(file).equals(before)).toBe(true)
})

test('there are copies of the last seven days with changes, in their order also when the clock was a year ahead', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const folder = createFolder()
  function use(year: number, day: number): string[] {
    vi.setSystemTime(new Date(year, 0, day, 12))
    const store = open(folder)
    // Day 8 opens the store without changing anything, which leaves the ninth with nothing new to
    // copy.
    if (day !== 8) store.change(({ topics }) => topics.push(String(day)))
    store.close()
    const copies = readdirSync(path.join(folder, 'copies')).filter((name) => name.endsWith('.db'))
    // Cuts the day out of the name: `notes-` takes the first six characters and the date the next
    // ten.
    return copies.map((name) => name.slice(6, 16)).sort()
  }
  const named = (...days: string[]) => days.map((day) => `2030-01-${day}`)
  for (const day of [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]) use(2030, day)
  // Each is from when its day began, and the eighth brought no change to the ninth.
  expect(use(2030, 12)).toEqual(named('05', '06', '07', '08', '10', '11', '12'))
  use(2031, 13)
  // The day in 2031 takes one of the seven places like any other, so 05 and 06 have made room for
  // it and the fourteenth.
  expect(use(2030, 14)).toEqual([...named('07', '08', '10', '11', '12', '14'), '2031-01-13'])
})
