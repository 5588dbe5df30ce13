/*
 * Runs the store against real files in a temporary folder and checks both what callers get and
 * what is left on disk. One group of cases starts from superseded layouts and expects a single
 * user to adopt the rings. The other starts from text that cannot be parsed and expects it to
 * survive under another name.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createRecordedReports } from '../recorded-reports.fixture'
import { createTemporaryFolder, MAC } from '../runtime-rig.fixture'
import { createRingDeviceStore } from './device-store'

async function setUp(content: unknown) {
  const userDataDir = await createTemporaryFolder()
  const file = path.join(userDataDir, 'voice-input-ring-device.json')
  await writeFile(file, typeof content === 'string' ? content : JSON.stringify(content))
  const { reporter, faults } = createRecordedReports()
  return { store: createRingDeviceStore({ userDataDir, reporter }), userDataDir, file, faults }
}

/**
 * The lower-case address has to come back as `MAC`, which checks normalization as well.
 */
const OLD_RING = { lastBluetoothId: 'bt', macAddress: MAC.toLowerCase(), pendingWipe: true }

test.each([
  ['one ring', OLD_RING],
  ['a list without users', { version: 2, rings: [OLD_RING, 'rubbish'], primaryRingId: MAC }],
  ['one ring for each user', { version: 2, users: { ida: { ring: OLD_RING } } }],
])('an older layout, %s, goes to its user alone and is rewritten', async (_, content) => {
  const { store, file } = await setUp(content)
  expect(await store.loadUser('ida')).toMatchObject({
    rings: [{ ringId: MAC, bluetoothId: 'bt', pendingErase: true }],
    primaryRingId: MAC,
  })
  expect((await store.loadUser('noor')).rings).toEqual([])
  expect(JSON.parse(await readFile(file, 'utf8')).version).toBe(3)
})

test.each(['{"version":3,"users":{"noor"', '{"version":4,"users":{}}'])(
  '%s is set aside, not overwritten',
  async (text) => {
    const { store, userDataDir, faults } = await setUp(text)
    expect((await store.loadUser('ida')).rings).toEqual([])
    await store.rememberRing('ida', { ringId: MAC })
    // With no such file the path is the folder itself, and reading it fails the test.
    const damaged = (await readdir(userDataDir)).find((name) => name.endsWith('.damaged')) ?? ''
    expect(await readFile(path.join(userDataDir, damaged), 'utf8')).toBe(text)
    // Array lengths must match too, so this asks for exactly one fault although the damaged text
    // was read twice.
    expect([(await store.loadUser('ida')).rings, faults]).toMatchObject([[{ ringId: MAC }], [{}]])
  },
)
