/*
 * Tests the auth store against a real temporary folder, an in-memory keychain and a toy
 * encryption. A restart is played by opening a second store on the same folder and keychain, since
 * only what was really stored can reach it. The cases cover where a token ends up, that an older
 * token does not come back after failures or overlapping reads, and when listeners are told.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAuthStore } from './auth-store'
import type { KeychainItem } from './keychain'

/**
 * Has to match the marker's file name in the auth store, because tests compare whole folder
 * listings.
 */
const STALE_MARKER = 'auth-keychain-stale'
const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() }
// Reversing the text is enough to distinguish an encrypted token from a plain one.
const turnRound = (text: string) => [...text].reverse().join('')

let directory = ''
beforeEach(async () => {
  directory = await mkdtemp(path.join(os.tmpdir(), 'auth-store-'))
})
afterEach(() => rm(directory, { recursive: true }))

/**
 * The fake reads its own fields on each call, so a test can set refuses halfway to lock and unlock
 * it. Reading goes on working while it refuses, which lets an outdated secret show up if the store
 * trusts it.
 */
function createKeychain(): KeychainItem & { secret: string | null; refuses: boolean } {
  const item = {
    secret: null as string | null,
    refuses: false,
    read: async () => item.secret,
    write: async (secret: string) => {
      if (item.refuses) throw new Error('locked')
      item.secret = secret
    },
    delete: async () => {
      if (item.refuses) throw new Error('locked')
      item.secret = null
    },
  }
  return item
}

/**
 * Each call makes a store with an empty cache. A null keychain stands for a system that has none.
 */
function open(keychain: KeychainItem | null, encrypts = true) {
  return createAuthStore({
    directory,
    log,
    loadKeychain: async () => keychain,
    safeStorage: {
      isEncryptionAvailable: () => encrypts,
      encryptString: (text) => Buffer.from(turnRound(text)),
      decryptString: (bytes) => turnRound(bytes.toString()),
    },
  })
}

test.each([
  { place: 'the keychain', keychain: createKeychain(), encrypts: true, kept: 'tok-1', files: [] },
  { place: 'an encrypted file', keychain: null, encrypts: true, kept: 'tok-1', files: [STALE_MARKER, 'auth.bin'] },
  { place: 'memory alone', keychain: null, encrypts: false, kept: null, files: [STALE_MARKER] },
])('a token in $place: the next start finds $kept', async ({ keychain, encrypts, kept, files }) => {
  const store = open(keychain, encrypts)
  await store.set('tok-1')
  expect(await store.get()).toBe('tok-1')
  expect(await readdir(directory)).toEqual(files)
  // A new store has to read from storage, so this shows what survives a restart, unlike the cached
  // answer above.
  expect(await open(keychain, encrypts).get()).toBe(kept)
})

test('the older token does not return after the keychain refused a new one', async () => {
  const keychain = createKeychain()
  await open(keychain).set('old')
  keychain.refuses = true
  await open(keychain).set('new')
  expect(await open(keychain).get()).toBe('new')

  keychain.refuses = false
  await open(keychain).set('newest')
  // Once the keychain accepts a token again, both the encrypted file and the stale marker must be
  // gone.
  expect(await readdir(directory)).toEqual([])
  expect(await open(keychain).get()).toBe('newest')
})

test('moves a plain-text token into secure storage', async () => {
  await writeFile(path.join(directory, 'auth.json'), '{"token":"tok-clear"}')
  const store = open(null)
  expect(await store.get()).toBe('tok-clear')
  // No token matches this text, so nothing is cleared. The call only waits its turn in the queue
  // behind the move that get has started.
  await store.clearIfMatches('waits for the move')
  expect(await readdir(directory)).toEqual([STALE_MARKER, 'auth.bin'])
  expect(await readFile(path.join(directory, 'auth.bin'), 'utf8')).not.toContain('tok-clear')
})

test('a plain-text token does not replace one that was stored while it was being read', async () => {
  await writeFile(path.join(directory, 'auth.json'), '{"token":"tok-clear"}')
  const written: string[] = []
  const store = open({
    ...createKeychain(),
    // Holding the write until the early read is done forces the overlap: the old token is found
    // and its move queued while the new one is still being stored. The move must then see that it
    // is outdated.
    async write(secret) {
      await early
      written.push(secret)
    },
  })
  const early = store.get()
  await store.set('new')
  await store.clearIfMatches('waits for the move')
  expect(written).toEqual(['new'])
})

test('signs in and out even when the record beside the token cannot be written', async () => {
  const keychain = createKeychain()
  const store = open(keychain)
  // A folder with the record's name makes reading and writing that file fail.
  await mkdir(path.join(directory, 'auth-client.json'))
  await store.set('tok')
  await store.setClientId('here')
  await store.setActiveUser('ida')
  expect([store.getClientId(), store.getActiveUserId()]).toEqual(['here', 'ida'])
  await store.clear()
  expect([keychain.secret, await store.get(), store.getActiveUserId()]).toEqual([null, null, null])
})

test('a sign-out that leaves the token in the keychain fails, and can be tried again', async () => {
  const keychain = createKeychain()
  const store = open(keychain)
  await store.set('tok')
  keychain.refuses = true
  await expect(store.clearIfMatches('tok')).rejects.toThrow('still in the keychain')
  // The second attempt must fail the same way; returning false would mean that the store had
  // forgotten the token after the first.
  await expect(store.clearIfMatches('tok')).rejects.toThrow('still in the keychain')

  keychain.refuses = false
  expect(await store.clearIfMatches('tok')).toBe(true)
  expect(await open(keychain).get()).toBeNull()
})

test('blanks a keychain item that cannot be deleted', async () => {
  const keychain = createKeychain()
  // Only the deletion fails. The copied write still changes the original item, so a new store on
  // that item shows whether it was blanked.
  const store = open({ ...keychain, delete: () => Promise.reject(new Error('denied')) })
  await store.set('tok')
  await store.clear()
  expect(await open(keychain).get()).toBeNull()
})

test.each([
  { state: 'locked', encrypts: true },
  { state: 'locked', encrypts: false },
  { state: 'missing', encrypts: true },
  { state: 'missing', encrypts: false },
])('the account in a $state keychain does not return later (encryption: $encrypts)', async ({ state, encrypts }) => {
  const keychain = createKeychain()
  await open(keychain).set('previous')
  const refuse = () => Promise.reject(new Error('locked'))
  // Locked means that an item exists but each operation rejects; missing means that no keychain
  // could be loaded at all.
  const store = open(state === 'locked' ? { read: refuse, write: refuse, delete: refuse } : null, encrypts)
  await store.set('next')
  // Without encryption the new token was in memory alone, so a restart finds nothing. It must not
  // find "previous", which is still in the keychain.
  expect(await open(keychain, encrypts).get()).toBe(encrypts ? 'next' : null)
  expect(await store.clearIfMatches('next')).toBe(true)
  expect(await open(keychain).get()).toBeNull()
})

test('a read that began before a change does not bring the old token back', async () => {
  let finishRead = (_: string) => {}
  const slowRead = new Promise<string>((resolve) => {
    finishRead = resolve
  })
  const store = open({ ...createKeychain(), read: () => slowRead })
  const early = store.get()
  await store.set('new')
  finishRead('old')
  // Whoever asked before the change still gets the old answer, but that answer must not enter the
  // cache.
  expect(await early).toBe('old')
  expect(await store.get()).toBe('new')
  expect(await store.clearIfMatches('old')).toBe(false)
  expect(await store.clearIfMatches('new')).toBe(true)
})

test('notifies listeners only of changes', async () => {
  const store = open(createKeychain())
  const heard: unknown[] = []
  const users: (string | null)[] = []
  store.onTokenChange((...change) => heard.push(change))
  store.onActiveUserChange((user) => users.push(user))
  await store.set('a')
  await store.set('a')
  await store.setActiveUser(' ann ')
  await store.setActiveUser('ann')
  await store.clearIfMatches('a', 'revoked')
  // Each entry holds the arguments of one call. The second set of the same token adds none, and
  // "ann" equals the trimmed " ann ", so it adds none to the users either.
  expect(heard).toEqual([['a'], [null, 'revoked']])
  expect(users).toEqual(['ann', null])
  expect(store.getActiveUserId()).toBeNull()
  await expect(store.setActiveUser('  ')).rejects.toThrow('non-empty')
})
