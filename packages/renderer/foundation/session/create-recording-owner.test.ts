import { expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { rootMetaBaseName } from '#shared/recording-domain/storage/meta-keys'
import { vaultOk } from '#shared/recording-domain/storage/vault-result'
import { createExternalStore } from '../browser/external-store'
import { createRecordingOwner } from './create-recording-owner'
import type { Account } from './create-session'

function openPage(token: string, files = new Map<string | null, string>()) {
  const account = createExternalStore<Account>({ token, accountId: null, epoch: 1 })
  const owners = createRecordingOwner({
    apiBaseUrl: 'https://api.invalid',
    account,
    recordSessionAccount: (_, uid) => account.set({ ...account.get(), accountId: `uid-${uid}` }),
    vault: {
      readRootMeta: async (key) => vaultOk(files.get(rootMetaBaseName(key)) ?? null),
      writeRootMeta: async (key, text) => vaultOk(void files.set(rootMetaBaseName(key), text)),
      deleteRootMeta: async (key) => vaultOk(void files.delete(rootMetaBaseName(key))),
    },
  })
  return { ...owners, account, files }
}

test.each([
  ['the same token', 'ida', 'uid-7'],
  ['another token', 'bob', undefined],
])('without the backend, a later start with %s finds the owner %s', async (_, token, account) => {
  const first = openPage('ida')
  await first.bindRecoveryOwnerAfterLogin({ token: 'ida', fetchProfile: async () => ({ uid: ' 7 ' }) })
  const later = openPage(token, first.files)
  await later.bindRecoveryOwnerAfterLogin({ token, fetchProfile: () => Promise.reject(new Error('Offline')) })
  expect(later.getCurrentRecoveryOwner()?.account).toBe(account)
})

test('once the token has changed, the old one’s profile binds nobody and is not asked for', async () => {
  const page = openPage('ida')
  const profile = createDeferred<{ uid: string }>()
  const bound = page.bindRecoveryOwnerAfterLogin({ token: 'ida', fetchProfile: () => profile.promise })
  page.account.set({ token: 'bob', accountId: null, epoch: 2 })
  profile.resolve({ uid: '7' })
  await bound
  expect([page.getCurrentRecoveryOwner(), page.files.size]).toEqual([null, 0])
  const fetchProfile = vi.fn()
  await page.bindRecoveryOwnerAfterLogin({ token: 'ida', fetchProfile })
  expect(fetchProfile).not.toHaveBeenCalled()
})
