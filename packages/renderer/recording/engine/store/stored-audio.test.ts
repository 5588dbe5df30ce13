import { expect, test } from 'vitest'
import { alignPcmPayload, sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { createMemoryVault } from '../testing/memory-vault'
import { IDA } from '../testing/test-engine'
import { createManifest } from './new-manifest'
import { recoverAudioCheckpoint } from './stored-audio'

const RECORDING_ID = 'local-00000000-0000-4000-8000-000000000001'
const BYTES = sampleGridBytes(1)

test.each([
  { state: 'interrupted', inFile: 5001, expected: 5001 },
  { state: 'interrupted', inFile: 5000, expected: null },
  { state: 'interrupted', inFile: 4999, expected: 'Confirmed recording audio is incomplete' },
  { state: 'sealed', inFile: 5000, expected: null },
  { state: 'sealed', inFile: 5001, expected: 'Sealed recording audio cannot be extended' },
])('an $state recording of 5000 samples whose file has $inFile: $expected', async ({ state, inFile, expected }) => {
  const disk = createMemoryVault()
  const vault = disk.connect('notes')
  const header = { recordingId: RECORDING_ID, owner: IDA, channels: 1, createdAtMs: 1 } as const
  await vault.initPcm(header)
  Object.assign(disk.directory(RECORDING_ID).pcm ?? {}, { payload: new Uint8Array(inFile * BYTES) })
  const record = createManifest(header, alignPcmPayload(5000 * BYTES, 1))
  const recovering = recoverAudioCheckpoint(vault, { ...record, sealedAt: state === 'sealed' ? 2 : null })
  const outcome = await recovering.then(
    (checkpoint) => checkpoint?.audio.sampleCount ?? null,
    (error: Error) => error.message,
  )
  expect(outcome).toBe(expected)
})
