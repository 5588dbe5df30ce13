import { readFileSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { HistoryAudioAsset, NewVoiceInputHistoryEntry } from '#shared/voice-input-domain/history-entry'
import { createHistoryStore, type HistoryStore } from './history-store'

const NOW_MS = Date.UTC(2026, 0, 20)
const DAY_MS = 24 * 60 * 60 * 1000
const WEEK_MS = 7 * DAY_MS

let userDataFolder = ''
let stores: HistoryStore[] = []
beforeEach(async () => {
  userDataFolder = await mkdtemp(path.join(tmpdir(), 'history-'))
})
afterEach(async () => {
  await Promise.all(stores.map((store) => store.historyFlush()))
  stores = []
  await rm(userDataFolder, { recursive: true })
})

const file = () => path.join(userDataFolder, 'transcription-history.json')
const spoken = (transcribedText: string, rest = {}): NewVoiceInputHistoryEntry => ({
  type: 'transcription',
  transcribedText,
  ...rest,
})
const stored = (id: string, rest = {}) => ({ ...spoken(id), id, timestamp: NOW_MS - 1000, ...rest })
const audio = (id: string): HistoryAudioAsset => ({
  id,
  format: 'wav',
  durationMs: 1,
  byteSize: 46,
  source: 'microphone',
})

function open(account: { id: string | null } = { id: null }, now = () => NOW_MS) {
  const heard: string[] = []
  const store = createHistoryStore({
    userDataFolder,
    now,
    reportWarning: () => heard.push('warning'),
    getAccountId: () => account.id,
    failedAudio: {
      async deleteAssets(assets) {
        const text = readFileSync(file(), 'utf8')
        for (const { id } of assets) heard.push(text.includes(id) ? `deleted ${id} too early` : `deleted ${id}`)
      },
      clearAll: async () => void heard.push('audio cleared'),
      pruneOrphans: async (ids) => void heard.push(`pruned but ${[...ids]}`),
    },
  })
  stores.push(store)
  store.subscribeHistoryRevision((_revision, operation) => operation && heard.push(`failed to ${operation}`))
  const texts = async () => (await store.historyGetSnapshot()).entries.map((entry) => entry.transcribedText)
  return { store, heard, texts }
}
const readTexts = async () =>
  JSON.parse(await readFile(file(), 'utf8')).map((entry: NewVoiceInputHistoryEntry) => entry.transcribedText)

test('entries survive a restart, including fields from a newer version', async () => {
  await writeFile(
    file(),
    JSON.stringify([stored('old', { mood: 'good' }), { id: 'odd' }, stored('week', { timestamp: NOW_MS - WEEK_MS })]),
  )
  const { store, texts } = open()
  expect(await texts()).toEqual(['old'])
  // Without waiting for the next dictation.
  await expect.poll(readTexts).toEqual(['old'])
  const added = store.historyAdd(spoken('new'))
  expect((await store.historyGetSnapshot()).entries.map(({ persisted }) => persisted)).toEqual([false, true])
  expect(await store.historyFlush()).toEqual({ state: 'saved' })
  expect(JSON.parse(await readFile(file(), 'utf8'))).toEqual([added, stored('old', { mood: 'good' })])
})

test('a clock that is a year ahead deletes nothing, and a holiday only delays it', async () => {
  async function dictate(text: string, day: number): Promise<string[]> {
    const { store, texts } = open(undefined, () => NOW_MS + day * DAY_MS)
    await store.historyGetSnapshot()
    store.historyAdd(spoken(text))
    await store.historyFlush()
    return texts()
  }
  await dictate('one', 0)
  expect(await dictate('ahead', 365)).toEqual(['ahead'])
  expect(await dictate('two', 1)).toEqual(['two', 'ahead', 'one'])

  expect(await dictate('back', 20)).toEqual(['back', 'ahead'])
  expect(await readTexts()).toEqual(['back', 'two', 'ahead', 'one'])
  await dictate('later', 27)
  expect(await readTexts()).toEqual(['later', 'ahead'])
})

test('a text that comes late is listed where it was said', async () => {
  const { store, texts } = open()
  for (const [text, agoMs] of [
    ['first', 3000],
    ['third', 1000],
    ['second', 2000],
    ['fourth', 0],
  ] as const) {
    store.historyAdd({ ...spoken(text), timestamp: NOW_MS - agoMs })
  }
  expect(await texts()).toEqual(['fourth', 'third', 'second', 'first'])
  store.historyAdd({ ...spoken('before a holiday'), timestamp: NOW_MS - WEEK_MS })
  expect((await texts())[0]).toBe('before a holiday')
  await store.historyFlush()
})

test('merges changes made before the file is read', async () => {
  await writeFile(file(), JSON.stringify([stored('a'), stored('b')]))
  const { store, texts } = open()
  store.historyAdd(spoken('new'))
  // Said before the application was killed, and found at this start.
  store.historyAdd({ ...spoken('older'), timestamp: NOW_MS - 2000 })
  expect(await texts()).toEqual(['new', 'older'])
  await store.historyDelete('a')
  expect(await texts()).toEqual(['new', 'b', 'older'])

  await store.historyFlush()
  const cleared = open()
  void cleared.store.historyClear()
  cleared.store.historyAdd(spoken('after'))
  await cleared.store.historyFlush()
  expect(await readTexts()).toEqual(['after'])
})

test('sets a damaged file aside and starts a new one; clearing deletes both', async () => {
  await writeFile(file(), '[{"transcribedText": "half a')
  const { store } = open()
  store.historyAdd(spoken('new'))
  expect(await store.historyFlush()).toEqual({ state: 'saved' })
  expect(await readTexts()).toEqual(['new'])
  expect(await readFile(`${file()}.damaged`, 'utf8')).toContain('half a')

  await store.historyClear()
  await store.historyFlush()
  expect(await readdir(userDataFolder)).not.toContain('transcription-history.json.damaged')
})

test('does not replace a file that cannot be read for now', async () => {
  await mkdir(file())
  const { store, heard } = open()
  store.historyAdd(spoken('new'))
  expect(await store.historyFlush()).toEqual({ state: 'failed', operation: 'read' })
  await store.historyFlush()
  expect(heard).toEqual(['warning', 'failed to read'])

  await rm(file(), { recursive: true })
  await writeFile(file(), JSON.stringify([stored('old')]))
  // Reading the history again is enough.
  await store.historyGetSnapshot()
  await expect.poll(readTexts).toEqual(['new', 'old'])
  expect((await store.historyGetSnapshot()).persistence).toEqual({ state: 'saved' })
})

test('reports a failed write once and retries it later', async () => {
  const { store, heard } = open()
  await store.historyGetSnapshot()
  // A rename cannot replace a non-empty folder.
  await mkdir(path.join(file(), 'in-the-way'), { recursive: true })
  store.historyAdd(spoken('new'))
  expect(await store.historyFlush()).toEqual({ state: 'failed', operation: 'write' })
  await store.historyFlush()
  await rm(file(), { recursive: true })
  expect(await store.historyFlush()).toEqual({ state: 'saved' })
  expect(heard.filter((event) => event === 'failed to write')).toHaveLength(1)
  expect(await readTexts()).toEqual(['new'])
})

test('deletes audio with the last entry that refers to it', async () => {
  await writeFile(
    file(),
    JSON.stringify([stored('a', { audioAsset: audio('a1') }), stored('b', { audioAsset: audio('b1') })]),
  )
  const { store, heard } = open()
  await store.historyGetSnapshot()
  store.historyUpdateEntry('a', ({ audioAsset: _, ...entry }) => ({ ...entry, id: 'x', timestamp: 0 }))
  expect(await store.historyGetEntry('a')).toEqual(stored('a'))
  expect(heard).toEqual(['pruned but a1,b1'])
  await store.historyFlush()
  store.historyAdd(spoken('new'))
  // The file is being written now, still with the other entry.
  await setImmediate()
  await store.historyDelete('b')
  await store.historyFlush()
  expect(heard).toEqual(['pruned but a1,b1', 'deleted a1', 'deleted b1'])
})

test('each account has its own history; entries without an owner go to the first that reads them', async () => {
  await writeFile(
    file(),
    JSON.stringify([stored('old', { audioAsset: audio('a1') }), stored('theirs', { owner: 'bo' })]),
  )
  const account: { id: string | null } = { id: 'ida' }
  const { store, heard, texts } = open(account)
  expect(await texts()).toEqual(['old'])
  expect(await store.historyGetEntry('theirs')).toBeNull()

  account.id = null
  store.historyFollowAccount()
  expect(await texts()).toEqual([])
  // Spoken before the new account's id is known.
  store.historyAdd(spoken('early'))
  account.id = 'bo'
  store.historyFollowAccount()
  expect(await texts()).toEqual(['early', 'theirs'])
  await store.historyClear()
  expect(await texts()).toEqual([])

  account.id = 'ida'
  expect(await texts()).toEqual(['old'])
  expect(heard).toEqual(['pruned but a1'])
  await store.historyClear()
  expect(heard.at(-1)).toBe('deleted a1')
})

test('ignores a change that has no effect', async () => {
  await writeFile(file(), JSON.stringify([stored('a', { outcome: 'inserted' })]))
  const { store } = open()
  await store.historyGetSnapshot()
  const revision = store.getHistoryRevision()
  store.historyUpdateOutcome('a', 'inserted')
  await store.historyDelete('gone')
  expect(store.historyUpdateEntry('a', () => undefined)).toBeNull()
  expect(store.getHistoryRevision()).toBe(revision)
})

test('the thousand newest entries are kept', async () => {
  const { store } = open()
  await store.historyGetSnapshot()
  const first = store.historyAdd(spoken('first'))
  for (let count = 1; count < 1000; count += 1) store.historyAdd(spoken('next'))
  expect(await store.historyGetEntry(first.id)).not.toBeNull()
  store.historyAdd(spoken('next'))
  expect(await store.historyGetEntry(first.id)).toBeNull()
  expect((await store.historyGetSnapshot()).entries).toHaveLength(1000)
  await store.historyFlush()
})
