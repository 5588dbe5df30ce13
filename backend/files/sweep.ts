import { existsSync, readdirSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { DAY_MS } from '#shared/calendar-domain/day'
import { followClock } from '#shared/state/aging-clock'
import type { Account, AccountStore } from '../account/account-store'
import { DAMAGED_PREFIX } from '../store/notes-folder'
import type { FileStore } from './file-store'
import { findUnused } from './used-files'

/** A draft on somebody's device can hold a file that nothing here uses yet. */
const KEPT_MS = 30 * DAY_MS

interface SweepOptions {
  readonly store: Pick<AccountStore, 'folder' | 'all' | 'save' | 'fileFolderOf'>
  readonly files: Pick<FileStore, 'remove'>
}

/**
 * Deletes what has belonged to nothing for a month: files, chats of deleted notes, and the rest of uploads that broke off.
 * After a copy of the database had to be opened, notes can be missing. So a whole file that the database does not know
 * stays, and while the damaged database is kept, whatever is older than the damage.
 */
export function sweep({ store, files }: SweepOptions): void {
  const damagedMs = lastDamageMs(store.folder)
  for (const account of store.all()) {
    const folder = store.fileFolderOf(account.name)
    account.data.sweepClock = followClock(account.data.sweepClock, Date.now(), KEPT_MS)
    const nowMs = account.data.sweepClock.countedMs
    removeLonelyChats(account, damagedMs, nowMs)
    const stored = account.data.files
    const unused = new Set(findUnused(account, new Set(Object.keys(stored))))
    for (const [fileId, file] of Object.entries(stored)) {
      if (!unused.has(fileId)) delete file.unusedSince
      else if (nowMs - (file.unusedSince ?? nowMs) <= KEPT_MS) file.unusedSince ??= nowMs
      else if (changeTimeOf(path.join(folder, file.storedAs)) > damagedMs) files.remove(account, fileId)
    }
    removeParts(folder, nowMs)
  }
  store.save()
}

const changeTimeOf = (file: string): number => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0

function lastDamageMs(folder: string): number {
  const damaged = readdirSync(folder).filter((name) => name.startsWith(DAMAGED_PREFIX))
  return Math.max(...damaged.map((name) => changeTimeOf(path.join(folder, name))))
}

function removeLonelyChats({ data }: Account, damagedMs: number, nowMs: number): void {
  for (const { id, noteId, updateTime } of Object.values(data.chatSessions)) {
    const isLonely = noteId !== null && data.notes[noteId] === undefined
    if (isLonely && updateTime > damagedMs && nowMs - updateTime > KEPT_MS) delete data.chatSessions[id]
  }
}

function removeParts(folder: string, nowMs: number): void {
  const names = existsSync(folder) ? readdirSync(folder).filter((name) => name.endsWith('.part')) : []
  for (const part of names.map((name) => path.join(folder, name))) {
    if (nowMs - changeTimeOf(part) > KEPT_MS) rmSync(part, { force: true })
  }
}
