import { readdir } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { chooseFromAccountMenu, signInByCode } from '../lib/account-menu'
import { type Keychain, openKeychain } from '../lib/keychain'
import { test as base, expect } from '../lib/test'

const test = base.extend<{ keychain: Keychain }>({
  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads a fixture's dependencies from this pattern
  keychain: async ({}, use) => {
    const keychain = await openKeychain()
    await use(keychain)
    await keychain.dispose()
  },
})

const expectSignedOut = (page: Page) => page.getByLabel('E-mail address').waitFor()

test('a sign-out that a locked keychain refuses says so, and works once it is unlocked', async ({
  keychain,
  launch,
}) => {
  const first = await launch({ account: null, env: keychain.env })
  await signInByCode(first.page, 'ada@reading-room.example')
  expect(await readdir(first.userData)).not.toContain('auth.bin')

  const second = await first.restart()
  await second.page.getByText('ada', { exact: true }).waitFor()
  await keychain.lock()
  await chooseFromAccountMenu(second.page, 'Sign out')
  await second.page.getByText('Signing out failed. Try again.').first().waitFor()

  await keychain.unlock()
  await chooseFromAccountMenu(second.page, 'Sign out')
  await expectSignedOut(second.page)
  await expectSignedOut((await second.restart()).page)
})
