import { once } from 'node:events'
import { readdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS } from '#shared/recording-domain/port-grant'
import { unwrapVaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { failWithFullDisk, ID, startVault } from '../start-vault.fixture'

const bytes = (...values: number[]) => new Uint8Array(values)
const RESTORE = { recordingId: ID, destination: { kind: 'ephemeral-restore', restoreId: 'r' } } as const
const M4A = { recordingId: ID, destination: { kind: 'recording-m4a' } } as const

test('a resumed recording gets its last frame back, and its requests run in order', async () => {
  const { page, storePcm, readPayload } = await startVault()
  await storePcm([1, 2, 3, 4, 9, 9])
  const resume = (channels: 1 | 2, tailBytes: number) =>
    page.openPcmPort(ID, { channels, resume: { totalFrames: 1, tailBytes } })
  expect([await resume(2, 4), await resume(1, 8)]).toEqual([vaultErr('invalid-key'), vaultErr('corrupted')])
  expect(await resume(1, 4)).toMatchObject({ value: { resumeTailFrame: bytes(1, 2, 3, 4) } })

  const port = page.takePort()
  const closed = once(port, 'close')
  const replies = await Promise.all([
    port.ask({ type: 'truncate', logicalByteLength: 4 }),
    port.ask({ type: 'write', offset: 4, buffer: bytes(5, 6, 7, 8).buffer, truncateTo: 6 }),
    port.ask({ type: 'write', offset: 0, buffer: new Uint8Array(1024 * 1024 + 1) }),
    port.ask({ type: 'unknown' }),
    port.ask({ type: 'size' }),
    port.ask({ type: 'close' }),
  ])
  await closed
  const [ack, refusal] = [{ type: 'ack' }, { type: 'error', code: 'invalid-key' }]
  expect(replies).toMatchObject([ack, ack, refusal, refusal, { size: 6 }, ack])
  expect(await readPayload()).toEqual([1, 2, 3, 4, 5, 6])
})

test('a full disk fails a write and leaves the port usable; a quit flushes the file', async () => {
  const { page, storePcm, readPayload, faults, vault } = await startVault()
  await storePcm([1, 2])
  await page.openPcmPort(ID, { channels: 1 })
  const port = page.takePort()
  const write = { type: 'write', offset: 2, buffer: bytes(3, 4) }
  faults.beforeWrite = vi.fn().mockImplementationOnce(failWithFullDisk)
  faults.beforeSync = vi.fn()
  expect(await port.ask(write)).toMatchObject({ code: 'storage-full' })
  void port.ask(write)
  await vault.flushAndCloseAll()
  expect(await readPayload()).toEqual([1, 2, 3, 4])
  expect(faults.beforeSync).toHaveBeenCalledOnce()
})

test('only its own page can confirm a grant, and an unclaimed port is closed', async () => {
  const { page, openPage, storePcm } = await startVault()
  await storePcm([])
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const open = async () => ({
    ...unwrapVaultResult(await page.openPcmPort(ID, { channels: 1 })),
    port: page.takePort(),
  })
  const [claimed, unclaimed] = [await open(), await open()]
  expect(await page.confirmPortGrant(claimed.grantId)).toEqual(vaultOk())
  expect(await openPage().confirmPortGrant(unclaimed.grantId)).toEqual(vaultErr('ownership-mismatch'))
  vi.advanceTimersByTime(RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS)
  await once(unclaimed.port, 'close')
  expect(await page.confirmPortGrant(unclaimed.grantId)).toEqual(vaultErr('not-found'))
  expect(await claimed.port.ask({ type: 'sync' })).toMatchObject({ type: 'ack' })
})

test('a transcode reads the pinned PCM and replaces the M4A only when it is finalized', async () => {
  const { page, storePcm, fileOf, faults } = await startVault()
  await storePcm([1, 2, 3, 4])
  await writeFile(fileOf('audio.m4a'), 'old')
  async function transcode(last: object) {
    await page.openTranscodePort({ ...M4A, maxPcmBytes: 3 })
    const port = page.takePort()
    expect(await port.ask({ type: 'readPcm', start: 0, end: 2 })).toMatchObject({ buffer: bytes(1, 2).buffer })
    expect(await port.ask({ type: 'readPcm', start: 0, end: 4 })).toMatchObject({ code: 'invalid-key' })
    void port.ask({ type: 'writeOut', offset: 0, buffer: Buffer.from('new') })
    const [reply, late] = await Promise.all([port.ask(last), port.ask({ type: 'abort' })])
    expect(late).toMatchObject({ code: 'aborted' })
    expect(await readdir(fileOf(''))).toEqual(['audio.m4a', 'pcm.bin'])
    return [reply, await readFile(fileOf('audio.m4a'), 'utf8')]
  }
  const finalize = { type: 'finalize', fastStartRelocate: true }
  expect(await transcode({ type: 'abort' })).toMatchObject([{ type: 'ok' }, 'old'])
  faults.beforeSync = vi.fn().mockImplementationOnce(failWithFullDisk)
  expect(await transcode(finalize)).toMatchObject([{ code: 'storage-full' }, 'old'])
  expect(await transcode(finalize)).toMatchObject([{ byteLength: 3, fastStartRelocated: false }, 'new'])
})

test('restore files belong to their page and go with it, also one that is still being finalized', async () => {
  const { page, openPage, storePcm, rootDir, faults } = await startVault()
  await storePcm([])
  async function restore() {
    const { sessionId } = unwrapVaultResult(await page.openTranscodePort(RESTORE))
    const port = page.takePort()
    await port.ask({ type: 'writeOut', offset: 0, buffer: bytes(7, 8) })
    return { sessionId, port, finalized: port.ask({ type: 'finalize', fastStartRelocate: false }) }
  }
  const { sessionId, finalized } = await restore()
  await finalized
  expect(await page.readTranscodeOutputRange(sessionId, 1, 2)).toEqual(vaultOk(bytes(8)))
  expect(await openPage().cleanupTranscodeOutput(sessionId)).toEqual(vaultErr('ownership-mismatch'))

  const slowSync = createDeferred()
  faults.beforeSync = () => slowSync.promise
  const { port } = await restore()
  await page.acquireLock('writer', ID)
  page.navigate()
  expect(await page.acquireLock('writer', ID)).toMatchObject({ ok: true })
  slowSync.resolve()
  await once(port, 'close')
  expect(await readdir(path.join(rootDir, '.tmp'))).toEqual([])
})
