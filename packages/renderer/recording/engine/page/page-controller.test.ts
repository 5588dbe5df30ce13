/*
 * Runs the page controller against an in-memory vault with fake timers. Engines built on the same
 * `disk` act as separate windows or as a page opened later. `kill` makes the first engine let go
 * of its recording; without it, that recording counts as in use elsewhere.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryVault, type MemoryVault } from '../testing/memory-vault'
import { createTestEngine, IDA } from '../testing/test-engine'

/**
 * Differs from IDA in the account alone, so the tests show that this is enough to separate owners.
 */
const BOB = { ...IDA, account: 'uid-2' }

let disk: MemoryVault

beforeEach(() => {
  vi.useFakeTimers()
  disk = createMemoryVault()
})
afterEach(() => void vi.useRealTimers())

const settle = () => vi.advanceTimersByTimeAsync(250)

async function startRecording() {
  const engine = createTestEngine(disk)
  const recording = await engine.page.start()
  await settle()
  engine.microphone.hear(1, 4000)
  await settle()
  return { ...engine, id: recording?.id ?? '' }
}

test('offers an interrupted recording instead of starting another, and only to its owner', async () => {
  const { id, kill } = await startRecording()
  kill()
  const { page, owner } = createTestEngine(disk, BOB)
  await page.prepare()
  await page.open(id)
  expect(page.getSnapshot()).toMatchObject({ kind: 'ready', recording: null })

  // No second prepare is needed: the earlier one left `wantsPreparation` set, so the change of
  // owner starts a preparation by itself.
  owner.set(IDA)
  await settle()
  // The unfinished recording is already offered, so start yields null, and deselect then leaves it
  // in place because it is not sealed.
  expect(await page.start()).toBeNull()
  page.deselect()
  expect(page.getSnapshot()).toMatchObject({ kind: 'ready', recording: { id }, starting: false })
})

test('finds a recording without a manifest while another scan of the page is rebuilding it', async () => {
  const { id, kill } = await startRecording()
  kill()
  // Without the manifest and the root documents nothing lists the recording any more, so it must
  // be found from its directory.
  disk.directory(id).metas.delete('manifest')
  disk.rootMetas.clear()
  const { page, store } = createTestEngine(disk)
  // None of the three concurrent scans may take the directory for one in use by another window.
  // `prepare` resolves to undefined, hence the optional chaining below.
  const scans = await Promise.all([store.discover(IDA), store.discover(IDA), page.prepare()])
  expect(scans.flatMap((scan) => scan?.inUseDirectories ?? [])).toEqual([])
  expect(page.getSnapshot()).toMatchObject({ kind: 'ready', recording: { id } })
  expect([...disk.rootMetas.values()].join()).toContain(id)
})

test('is blocked while another window records, but can read that audio', async () => {
  await startRecording()
  const { page } = createTestEngine(disk)
  await page.prepare()
  // The exact match also shows that this kind of block carries no fault.
  expect(page.getSnapshot()).toEqual({ kind: 'blocked', reason: 'in-use' })
  expect(await page.hasReadOnlyBackup()).toBe(true)
})

test('a start after a refused microphone restarts the same recording', async () => {
  const { page, microphone } = createTestEngine(disk)
  microphone.refusal = 'NotAllowedError'
  const refused = await page.start()
  await settle()
  expect(refused?.getSnapshot().failureCode).toBe('mic-permission-denied')

  microphone.refusal = null
  // `toBe` demands the same handle object, not just an equal one.
  expect(await page.start()).toBe(refused)
  await settle()
  expect(refused?.getSnapshot()).toMatchObject({ phase: 'recording', failure: null })
})

test.each([
  ['cancelled', ({ page }: ReturnType<typeof createTestEngine>) => page.cancel()],
  ['overtaken by a change of account', ({ owner }: ReturnType<typeof createTestEngine>) => owner.set(BOB)],
])('a start that is %s creates nothing', async (_, interfere) => {
  const engine = createTestEngine(disk)
  const started = engine.page.start()
  // One microtask lets the start get under way before it is disturbed.
  await Promise.resolve()
  interfere(engine)
  expect(await started).toBeNull()
  await settle()
  expect(engine.coordinator.getSnapshot().phase.kind).toBe('idle')
})
