import { mkdtemp, readdir, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createFailedAudioStore } from './failed-audio-store'

const NOW_MS = Date.UTC(2026, 0, 20)
const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

let userDataFolder = ''
beforeEach(async () => {
  userDataFolder = await mkdtemp(path.join(tmpdir(), 'failed-audio-'))
})
afterEach(() => rm(userDataFolder, { recursive: true }))

const inFolder = (name = '') => path.join(userDataFolder, 'voice-input-failed-audio', name)
const take = (data: Uint8Array, durationMs = 1) => ({ format: 'pcm', data, durationMs, source: 'microphone' }) as const

function open(limits = {}) {
  return createFailedAudioStore({ userDataFolder, reportWarning() {}, now: () => NOW_MS, ...limits })
}

async function place(name: string, ageMs: number): Promise<void> {
  await writeFile(inFolder(name), 'x')
  await utimes(inFolder(name), new Date(NOW_MS - ageMs), new Date(NOW_MS - ageMs))
}

test('saves a take as a playable file', async () => {
  const store = open()
  const asset = await store.saveAudio(take(Uint8Array.of(1, 2), 1234.5))
  expect(asset).toMatchObject({ format: 'wav', durationMs: 1235, byteSize: 46, source: 'microphone' })
  const audio = asset && (await store.readAudio(asset))
  expect(audio?.mimeType).toBe('audio/wav')
  expect(audio?.bytes.subarray(44)).toEqual(Buffer.of(1, 2))
  if (asset) await store.deleteAssets([asset])
  expect(await readdir(inFolder())).toEqual([])
})

test('a take that does not fit on the disk can be heard, and is written once there is room', async () => {
  await writeFile(inFolder(), 'in the way')
  const store = open({ writeAgainMs: 5 })
  const [asset, unwanted] = [
    await store.saveAudio(take(Uint8Array.of(1, 2))),
    await store.saveAudio(take(Uint8Array.of(3, 4))),
  ]
  if (!asset || !unwanted) throw new Error('The takes are lost')
  expect((await store.readAudio(asset))?.bytes.subarray(44)).toEqual(Uint8Array.of(1, 2))
  await store.deleteAssets([unwanted])
  await rm(inFolder())
  await expect.poll(() => readdir(inFolder()).catch(() => null)).toEqual([`${asset.id}.wav`])
  expect((await store.readAudio(asset))?.bytes.subarray(44)).toEqual(Buffer.of(1, 2))
})

test('rejects empty and oversized takes, and paths outside the folder', async () => {
  const store = open()
  expect(await store.saveAudio(take(new Uint8Array(0)))).toBeNull()
  expect(await store.saveAudio(take(new Uint8Array(32 * 1024 * 1024 + 2)))).toBeNull()
  expect(await store.readAudio({ id: '../secret', format: 'wav' })).toBeNull()
})

test('a new take pushes out the oldest files beyond the limits, also those that are still in memory', async () => {
  await open().saveAudio(take(Uint8Array.of(1, 2)))
  await place('old.wav', 2 * MINUTE_MS)
  await place('older.m4a', 3 * MINUTE_MS)
  await open({ maxFiles: 3 }).saveAudio(take(Uint8Array.of(1, 2)))
  expect(await readdir(inFolder())).toHaveLength(3)
  expect(await readdir(inFolder())).not.toContain('older.m4a')
  // The clock was set back meanwhile.
  for (const name of await readdir(inFolder())) await utimes(inFolder(name), 2 ** 32, 2 ** 32)
  const newest = await open({ maxTotalBytes: 92 }).saveAudio(take(Uint8Array.of(1, 2)))
  expect(await readdir(inFolder())).toHaveLength(2)
  expect(await readdir(inFolder())).toContain(`${newest?.id}.wav`)

  await rm(inFolder(), { recursive: true })
  await writeFile(inFolder(), 'in the way')
  const store = open({ maxFiles: 2 })
  const inMemory = [await store.saveAudio(take(Uint8Array.of(1, 2))), await store.saveAudio(take(Uint8Array.of(3, 4)))]
  await store.saveAudio(take(Uint8Array.of(5, 6)))
  const isKept = await Promise.all(inMemory.map(async (asset) => asset && (await store.readAudio(asset)) !== null))
  expect(isKept).toEqual([false, true])
})

test('pruning and clearing keep needed files and foreign ones', async () => {
  const store = open()
  const asset = await store.saveAudio(take(Uint8Array.of(1, 2)))
  if (asset) await store.deleteAssets([asset])
  await place('needed.wav', 30 * DAY_MS)
  await place('orphan.wav', 6 * MINUTE_MS)
  // Its entry is not in the history yet.
  await place('saved.wav', 5 * MINUTE_MS)
  await place('a.wav.12345678.tmp', 4 * MINUTE_MS)
  await place('b.wav.12345678.tmp', 6 * MINUTE_MS)
  await place('notes.txt', 30 * DAY_MS)
  await store.pruneOrphans(new Set(['needed']))
  expect((await readdir(inFolder())).sort()).toEqual(['a.wav.12345678.tmp', 'needed.wav', 'notes.txt', 'saved.wav'])
  await store.clearAll()
  expect(await readdir(inFolder())).toEqual(['notes.txt'])
})
