import { once } from 'node:events'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { recordingVaultChannels } from '#shared/ipc/recording-vault-channels'
import { unwrapVaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { DEFAULT_DISCARD_TIMEOUT_MS } from './lock-broker'
import { ID, ORIGIN, OWNER, startVault } from './start-vault.fixture'

const OTHER_ID = ID.replace(/1$/, '2')

test('a reload frees the old document’s leases once its file is closed, and keeps what the new one took', async () => {
  const { page, openPage, storePcm, readPayload, faults, vault, getMedia } = await startVault()
  await storePcm([])
  await page.acquireLock('writer', ID)
  await page.openPcmPort(ID, { channels: 1 })
  const slowSync = createDeferred()
  faults.beforeSync = () => slowSync.promise
  void page.takePort().ask({ type: 'write', offset: 0, buffer: new Uint8Array([1, 2]) })

  page.navigate()
  const newLease = page.acquireLock('writer', OTHER_ID)
  const other = openPage()
  const takenOver = other.acquireLock('writer', ID)
  const media = unwrapVaultResult(await page.openPlaybackMedia({ recordingId: ID, owner: OWNER, kind: 'pcm-as-wav' }))
  expect(vault.getLockSummary().writerCount).toBe(1)
  slowSync.resolve()

  expect([await newLease, await takenOver]).toMatchObject([{ ok: true }, { ok: true }])
  expect(await other.acquireLock('writer', OTHER_ID)).toEqual(vaultErr('lock-conflict'))
  expect(getMedia(media.url).status).toBe(200)
  expect(await readPayload()).toEqual([1, 2])
})

test('a port that is still opening when its page goes is not delivered to the next document', async () => {
  const { page, storePcm, driver } = await startVault()
  await storePcm([])
  const { open } = driver
  driver.open = (...args) => {
    page.navigate()
    return open(...args)
  }
  expect(await page.openPcmPort(ID, { channels: 1 })).toEqual(vaultErr('aborted'))
  expect(page.takePort).toThrow()
})

test('a route change and a blocked link keep a capture; a crash closes its file and tells the other windows', async () => {
  const { page, openPage, storePcm } = await startVault()
  const other = openPage()
  await storePcm([])
  const lease = unwrapVaultResult(await page.acquireLock('capturing', ID))
  await page.openPcmPort(ID, { channels: 1 })
  const closed = once(page.takePort(), 'close')
  page.navigate(`${ORIGIN}/settings`, true)
  page.navigate('https://example.com/')
  expect(await other.releaseLock(lease.leaseId)).toEqual(vaultErr('ownership-mismatch'))
  expect(await other.requestDiscard(ID)).toEqual(vaultErr('lock-conflict'))

  page.contents.emit('render-process-gone')
  await closed
  expect(await other.getActiveCapturingIds()).toEqual(vaultOk([]))
  expect(other.contents.send.mock.calls.map(([, event]) => event.kind)).toEqual(['capture-started', 'capture-ended'])
})

test('without a writer the core discards a recording itself, one request at a time', async () => {
  const { page, storePcm } = await startVault()
  await storePcm([1, 2])
  const outcomes = await Promise.all([page.requestDiscard(ID), page.requestDiscard(ID)])
  expect(outcomes).toEqual([vaultOk({ mode: 'direct' }), vaultErr('lock-conflict')])
  expect([await page.listRecordings(), (await page.acquireLock('writer', ID)).ok]).toEqual([vaultOk([]), true])
})

test('with a writer, that window decides; its silence or its loss aborts the request', async () => {
  const { page, openPage } = await startVault()
  const writer = openPage()
  await writer.acquireLock('writer', ID)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  async function ask() {
    const asked = createDeferred<string>()
    writer.contents.send.mockImplementation((channel, { requestId }) => {
      if (channel === recordingVaultChannels.discardRequest) asked.resolve(requestId)
    })
    return { outcome: page.requestDiscard(ID), requestId: await asked.promise }
  }

  const answered = await ask()
  expect(await page.replyDiscard(answered.requestId, { ok: true })).toEqual(vaultErr('ownership-mismatch'))
  await writer.replyDiscard(answered.requestId, { ok: true })
  const ignored = await ask()
  vi.advanceTimersByTime(DEFAULT_DISCARD_TIMEOUT_MS)
  expect(await writer.replyDiscard(ignored.requestId, { ok: true })).toEqual(vaultOk())
  const orphaned = await ask()
  writer.contents.emit('destroyed')
  expect(await Promise.all([answered.outcome, ignored.outcome, orphaned.outcome])).toEqual([
    vaultOk({ mode: 'forwarded' }),
    vaultErr('aborted'),
    vaultErr('aborted'),
  ])
})

test('a lease that the old document takes while its reload is under way is freed too', async () => {
  const { page, openPage } = await startVault()
  await page.listRecordings()
  page.navigate()
  expect(await page.acquireLock('writer', ID)).toMatchObject({ ok: true })
  page.contents.emit('did-navigate', {}, page.contents.mainFrame.url)
  expect(await openPage().acquireLock('writer', ID)).toMatchObject({ ok: true })
})
