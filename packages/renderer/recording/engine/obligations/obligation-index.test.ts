/*
 * Runs the obligation index with its actual backend, scan and mirror over a vault in memory. The
 * disk and the browser-storage text live outside the page, so each openPage call starts a new
 * index over the same state, as a reload would. The tests damage or replace one part and check
 * both the answer and the source it came from.
 */
import { expect, test, vi } from 'vitest'
import { createVaultProbeFromVault } from '#shared/recording-domain/storage/vault-probe'
import { vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { createMemoryVault } from '../testing/memory-vault'
import { IDA } from '../testing/test-engine'
import { createObligationBackend } from './obligation-backend'
import { createRecordingObligationIndex } from './obligation-index'

const recordingId = `local-${crypto.randomUUID()}`

function setUp() {
  const disk = createMemoryVault()
  const client = disk.connect('page')
  // The backend calls methods on this same object, so a test can replace statPcm later and the
  // scan will use the replacement.
  const vault = { ...client, updateObligation: createVaultProbeFromVault(client).obligations.update }
  const stored = { text: null as string | null, isFull: false }
  const posted = vi.fn()
  const openPage = () =>
    createRecordingObligationIndex({
      backend: createObligationBackend(vault),
      storage: { read: () => stored.text, write: (text) => !stored.isFull && Boolean(Object.assign(stored, { text })) },
      channel: { postMessage: posted, onmessage: null },
      reportIndexIssue() {},
      breadcrumb() {},
    })
  async function leaveAudioBehind() {
    // Audio with a header but no manifest forces the scan to take the owner from the header.
    await vault.initPcm({ recordingId, owner: IDA, channels: 1, createdAtMs: 1 })
    await disk.createPcmClient(recordingId, null).writeAt(0, new Uint8Array(64))
  }
  return { disk, vault, stored, posted, openPage, leaveAudioBehind }
}

test('a mirror left by an earlier page does not hide a recording that the vault lists', async () => {
  const { vault, openPage } = setUp()
  const earlier = openPage()
  await earlier.resolveOwnerObligations(IDA)
  expect(earlier.inspectOwnerSync(IDA)).toMatchObject({ kind: 'verified', hasStartup: false })
  const desired = { noteId: null, overlay: true, startup: true }
  // This goes straight to the vault, past the index, so the mirror text still says that nothing is
  // owed.
  await vault.updateObligation({ ownerKey: 'test:uid-1', recordingId, phase: 'before-write', desired })

  // The new page has not confirmed this owner yet, so the stored copy counts only as 'partial' and
  // the root is read.
  expect(await openPage().resolveOwnerObligations(IDA)).toMatchObject({ hasStartup: true, source: 'opfs-root' })
})

test.each([
  ['audio without a manifest owes a start-up', null, true],
  ['audio that has a backup owes nothing', 'audio-backup', false],
])('after a damaged root, %s', async (_, marker, hasStartup) => {
  const { disk, openPage, leaveAudioBehind } = setUp()
  await leaveAudioBehind()
  if (marker) disk.directory(recordingId).metas.set(marker, '{}')
  // A lone brace is not valid JSON, so the root reads as corrupt and the answer has to come from a
  // scan.
  disk.rootMetas.set('recording-obligations.v1', '{')
  expect(await openPage().resolveOwnerObligations(IDA)).toMatchObject({
    status: 'verified',
    source: 'rebuilt',
    hasStartup,
  })
})

test.each([
  ['a browser finds the owner of older audio in its record', true],
  ['the core has no such audio', false],
])('without a header, %s', async (_, readsLegacyRecords) => {
  const { disk, vault } = setUp()
  const record = { formatVersion: 1, recordingId, owner: IDA, target: { noteId: 'N-1' } }
  disk.directory(recordingId).metas.set('manifest', JSON.stringify(record))
  vault.statPcm = async () => vaultOk({ status: 'corrupted-header', reason: 'bad-start-magic', hasNonEmptyBytes: true })
  const { owners } = await createObligationBackend(vault, { readsLegacyRecords }).scanDirectories()
  // The note id is expected in its normalized form: 'N-1' in the record becomes 'n1'.
  const entry = { noteId: 'n1', overlay: false, startup: true }
  expect(owners).toEqual(readsLegacyRecords ? { 'test:uid-1': { [recordingId]: entry } } : {})
})

test('an incomplete scan is not written down as the truth', async () => {
  const { disk, vault, openPage, leaveAudioBehind } = setUp()
  await leaveAudioBehind()
  vault.statPcm = async () => vaultErr('io-failed')
  expect(await openPage().resolveOwnerObligations(IDA)).toMatchObject({ status: 'transient-error' })
  // A root written now would lack the unreadable recording, and a later page would take that as
  // proof that nothing is owed.
  expect(disk.rootMetas.size).toBe(0)
})

test('works from memory, and tells the other windows, when the browser storage is full', async () => {
  const { stored, posted, openPage, leaveAudioBehind } = setUp()
  await leaveAudioBehind()
  stored.isFull = true
  const index = openPage()
  await index.resolveOwnerObligations(IDA)
  // The mirror is degraded once the write is refused, yet custody is still known from the copy in
  // memory.
  expect([index.inspectOwnerSync(IDA).kind, index.hasKnownCustody(IDA)]).toEqual(['degraded', true])
  expect(posted).toHaveBeenCalledWith(expect.objectContaining({ type: 'storage-mirror-degraded' }))
})
