import { expect, test } from 'vitest'
import { deriveEnvironmentSegment, deriveOwnerBindingKey, fnv1a32 } from './meta-keys'
import { alignPcmPayload } from './pcm-geometry'
import { parseOwnerBindingJson } from './vault-owner'
import { createVaultProbeFromVault } from './vault-probe'
import { vaultErr, vaultOk } from './vault-result'

const id = 'local-0a1b2c3d-0000-4000-8000-000000000001'
const assetId = id.slice('local-'.length)
const ida = { account: 'uid-ida', environment: 'e' }
const bob = { account: 'uid-bob', environment: 'e' }
const asset = new Uint8Array([1])
const header = { formatVersion: 1, sampleRate: 16000, encoding: 'pcm-s16le', channels: 1, createdAtMs: 1 } as const

/** One recording whose PCM header names ida. */
function createProbe(manifest: string | null) {
  const files = new Map<string, string>()
  return createVaultProbeFromVault({
    readRootMeta: async (key) => vaultOk(files.get(JSON.stringify(key)) ?? null),
    writeRootMeta: async (key, text) => vaultOk(void files.set(JSON.stringify(key), text)),
    deleteRootMeta: async (key) => vaultOk(void files.delete(JSON.stringify(key))),
    readMeta: async () => vaultOk(manifest),
    statPcm: async () =>
      vaultOk({ status: 'valid', header: { ...header, recordingId: id, owner: ida }, geometry: alignPcmPayload(0, 1) }),
    readAsset: async () => vaultOk(asset),
    listRecordings: async () => vaultOk([id]),
  })
}

test('the names of stored owner bindings do not change', () => {
  expect(deriveOwnerBindingKey('', 'a')).toEqual({ kind: 'owner', environment: '811c9dc5', credHash: 'token-e40c292c' })
  expect(deriveOwnerBindingKey('', '')).toBeNull()
})

test('a recording stays its user’s when the local server gets another port', () => {
  const stored = (apiBaseUrl: string) => JSON.stringify({ account: 'uid-ida', environment: fnv1a32(apiBaseUrl) })
  const environment = deriveEnvironmentSegment('http://127.0.0.1:25000/tessaloom/api')
  const owner = { account: 'uid-ida', environment }
  expect(parseOwnerBindingJson(stored('http://127.0.0.1:33211/tessaloom/api'), environment)).toEqual(owner)
  expect(parseOwnerBindingJson(stored('https://api.example/tessaloom/api'), environment)).toBeNull()
})

test('only a stable owner of the same environment is bound', async () => {
  const { owner } = createProbe(null)
  expect(await owner.bind('e', 'hash', { ...ida, account: 'uid-' })).toEqual(vaultErr('invalid-key'))
  expect(await owner.bind('other', 'hash', ida)).toEqual(vaultErr('invalid-key'))
  expect(await owner.resolve('e', 'hash')).toEqual(vaultOk(null))
  await owner.bind('e', 'hash', ida)
  expect(await owner.resolve('e', 'hash')).toEqual(vaultOk(ida))
})

test('the manifest decides who sees a recording; if it is damaged, the PCM header does', async () => {
  const manifest = JSON.stringify({ formatVersion: 1, recordingId: id, owner: bob })
  const peekAs = (stored: string, owner: typeof ida) => {
    const { peek } = createProbe(stored)
    return Promise.all([peek.manifest(id, owner), peek.asset(id, owner, assetId)])
  }
  expect(await peekAs(manifest, bob)).toEqual([vaultOk(manifest), vaultOk(asset)])
  expect(await peekAs(manifest, ida)).toEqual([vaultOk(null), vaultOk(null)])
  expect(await peekAs('{', ida)).toEqual([vaultErr('corrupted'), vaultOk(asset)])
  expect(await peekAs('{', bob)).toEqual([vaultErr('corrupted'), vaultOk(null)])
})

test('updates of a store without its own do not overwrite each other', async () => {
  const { obligations } = createProbe(null)
  const desired = { noteId: null, overlay: true, startup: true }
  await Promise.all(
    ['a', 'b'].map((ownerKey) => obligations.update({ ownerKey, recordingId: id, phase: 'after-write', desired })),
  )
  expect(await obligations.read()).toMatchObject({ value: { revision: 2, partialOwners: ['a', 'b'] } })
})
