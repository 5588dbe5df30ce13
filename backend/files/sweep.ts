import { existsSync, readdirSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { DAY_MS } from '#shared/calendar-domain/day'
import type { Account, AccountStore } from '../account/account-store'
import type { FileStore } from './file-store'
import { findUnused } from './used-files'

/** A draft on somebody's device can hold a file that nothing here uses yet. */
const KEPT_MS = 30 * DAY_MS

interface SweepOptions {
  readonly store: Pick<AccountStore, 'all' | 'save' | 'fileFolderOf'>
  readonly files: Pick<FileStore, 'remove'>
}

/**
 * Deletes what has belonged to nothing for a month: files, chats of deleted notes, and the rest of uploads that broke off.
 * A whole file that the database does not know stays. After a copy of the database had to be opened, its note is missing.
 */
export function sweep({ store, files }: SweepOptions, nowMs = Date.now()): void {
  for (const account of store.all()) {
    removeLonelyChats(account, nowMs)
    const stored = account.data.files
    const unused = new Set(findUnused(account, new Set(Object.keys(stored))))
    for (const [fileId, file] of Object.entries(stored)) {
      if (!unused.has(fileId)) delete file.unusedSince
      else if (nowMs - (file.unusedSince ?? nowMs) > KEPT_MS) files.remove(account, fileId)
      else file.unusedSince ??= nowMs
    }
    removeParts(store.fileFolderOf(account.name), nowMs)
  }
  store.save()
}

function removeLonelyChats({ data }: Account, nowMs: number): void {
  for (const { id, noteId, updateTime } of Object.values(data.chatSessions)) {
    const isLonely = noteId !== null && data.notes[noteId] === undefined
    if (isLonely && nowMs - updateTime > KEPT_MS) delete data.chatSessions[id]
  }
}

function removeParts(folder: string, nowMs: number): void {
  const names = existsSync(folder) ? readdirSync(folder).filter((name) => name.endsWith('.part')) : []
  for (const part of names.map((name) => path.join(folder, name))) {
    if (nowMs - statSync(part).mtimeMs > KEPT_MS) rmSync(part, { force: true })
  }
}
