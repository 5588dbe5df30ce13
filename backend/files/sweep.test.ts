import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { DAY_MS } from '#shared/calendar-domain/day'
import { startAgingClock } from '#shared/state/aging-clock'
import type { Account } from '../account/account-store'
import { sweep } from './sweep'

const NOW = Date.parse('2026-06-01T12:00:00Z')
const MONTH_MS = 30 * DAY_MS
const DAMAGE_MS = 90 * DAY_MS

test('what belongs to nothing goes when it has for more than a month, unless something of its time may be lost', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  onTestFinished(() => {
    vi.useRealTimers()
    rmSync(folder, { recursive: true })
  })
  function write(name: string, ageMs: number): void {
    mkdirSync(path.dirname(path.join(folder, name)), { recursive: true })
    writeFileSync(path.join(folder, name), '')
    utimesSync(path.join(folder, name), (NOW - ageMs) / 1000, (NOW - ageMs) / 1000)
  }
  write('damaged-2026', DAMAGE_MS)
  write('files/month.part', MONTH_MS)
  write('files/older.part', MONTH_MS + 1000)

  function storeFile(fileId: string, unusedMs: number, ageMs = MONTH_MS + 1000) {
    write(`files/${fileId}`, ageMs)
    return [fileId, { storedAs: fileId, unusedSince: NOW - unusedMs }] as const
  }
  const storeChat = (id: string, noteId: string | null, ageMs: number) =>
    [id, { id, noteId, updateTime: NOW - ageMs, turns: [] }] as const
  const data = {
    sweepClock: startAgingClock(NOW),
    notes: { n: { memos: [{ audio: { markers: [{ imageIds: ['in-a-marker'] }] } }] } },
    chatSessions: Object.fromEntries([
      storeChat('month', 'gone', MONTH_MS),
      storeChat('older', 'gone', MONTH_MS + 1),
      storeChat('from-before-the-damage', 'gone', DAMAGE_MS + 1),
      storeChat('of-a-note', 'n', MONTH_MS + 1),
      storeChat('of-no-note', null, MONTH_MS + 1),
    ]),
    files: Object.fromEntries([
      storeFile('file-of-a-month', MONTH_MS),
      storeFile('older-file', MONTH_MS + 1),
      storeFile('file-from-before-the-damage', MONTH_MS + 1, DAMAGE_MS + 1000),
      storeFile('in-a-marker', MONTH_MS + 1),
    ]),
  }
  const account = { name: 'ida', data, unknown: [] } as unknown as Account
  const store = { folder, all: () => [account].values(), save() {}, fileFolderOf: () => path.join(folder, 'files') }
  const remove = vi.fn()
  sweep({ store, files: { remove } })
  expect(Object.keys(data.chatSessions)).toEqual(['month', 'from-before-the-damage', 'of-a-note', 'of-no-note'])
  expect(remove.mock.calls).toEqual([[account, 'older-file']])
  expect(readdirSync(path.join(folder, 'files')).filter((name) => name.endsWith('.part'))).toEqual(['month.part'])
})
