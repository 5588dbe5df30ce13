import { readdir, readFile, stat, symlink } from 'node:fs/promises'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { systemRingClock as clock } from '../ports'
import { createTemporaryFolder } from '../runtime-rig.fixture'
import { createRingAudioDump } from './audio-dump'

const FOLDER_NAME = 'tessaloom-ring-audio'
const WAV_HEADER_BYTES = 44

async function dumpTake(temporaryDirectory: string) {
  const onDiagnosticFault = vi.fn()
  const dump = createRingAudioDump({ temporaryDirectory, clock, onDiagnosticFault })
  dump.received(Int16Array.of(1, 2), 1)
  dump.forwarded(Int16Array.of(3))
  await dump.dispose()
  return onDiagnosticFault
}

test('a take is kept in a folder that only this user can read', async () => {
  const root = path.join(await createTemporaryFolder(), FOLDER_NAME)
  expect(await dumpTake(path.dirname(root))).not.toHaveBeenCalled()
  const [take = ''] = await readdir(root)
  const received = await readFile(path.join(root, take, 'received.wav'))
  expect([...received.subarray(WAV_HEADER_BYTES)]).toEqual([1, 0, 2, 0])
  expect((await stat(root)).mode & 0o777).toBe(0o700)
})

test('nothing is written through a link that somebody has put there', async () => {
  const [temporaryDirectory, elsewhere] = [await createTemporaryFolder(), await createTemporaryFolder()]
  await symlink(elsewhere, path.join(temporaryDirectory, FOLDER_NAME))
  expect(await dumpTake(temporaryDirectory)).toHaveBeenCalled()
  expect(await readdir(elsewhere)).toEqual([])
})
