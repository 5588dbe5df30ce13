import type { Page } from 'playwright-core'
import { chooseFromAccountMenu } from '../lib/account-menu'
import { ACCOUNT, expect, test } from '../lib/test'
import { openWebBrowser } from '../lib/web-browser'
import { recordOn, startFromSidebar } from '../recording/recording-screen'

const pathOf = (page: Page) => new URL(page.url()).pathname
const showsSignIn = (page: Page) => page.getByLabel('E-mail address').waitFor()

/** Everything that the browser keeps for the page once it is closed. */
async function readStorage(page: Page): Promise<string> {
  const { cookies, origins } = await page.context().storageState({ indexedDB: true })
  const session = await page.evaluate(() => JSON.stringify(sessionStorage))
  return JSON.stringify([cookies, origins, session])
}

test('the tabs of a browser share one session, which survives a reload and is stored nowhere', async ({
  backend,
  onTestFinished,
}) => {
  const browser = await openWebBrowser(backend, { route: '/boards' })
  onTestFinished(browser.close)
  const { page } = browser
  await page.getByText('Interview with the lock keeper').first().waitFor()
  const second = await browser.openTab('/calendar')
  await second.getByRole('tabpanel').waitFor()
  expect(pathOf(second)).toBe('/calendar')
  expect(await readStorage(page)).toContain('token')
  expect(await readStorage(page)).not.toContain(`dev-${ACCOUNT}`)

  await second.close()
  await page.reload()
  await page.getByText('Interview with the lock keeper').first().waitFor()

  const third = await browser.openTab('/published')
  await third.getByText('Tide table for May').waitFor()
  await chooseFromAccountMenu(page, 'Sign out')
  await Promise.all([page, third].map(showsSignIn))
  // Whoever signs in in one tab does not have to do it again in the other.
  await browser.signIn(third, 'noor')
  await page.waitForURL(({ pathname }) => pathname !== '/auth')

  await page.close()
  await showsSignIn(await browser.reopenTab(third))
  expect(browser.faults()).toEqual([])
})

test('signing out asks before it ends a recording in another tab', async ({ backend, onTestFinished }) => {
  const browser = await openWebBrowser(backend)
  onTestFinished(browser.close)
  const { page } = browser
  await startFromSidebar(page)
  await recordOn(page)
  const other = await browser.openTab('/published')
  const prompt = other.getByRole('alertdialog', { name: 'End the recording?' })

  await chooseFromAccountMenu(other, 'Sign out')
  await prompt.getByRole('button', { name: 'Stay' }).click()
  await prompt.waitFor({ state: 'detached' })
  await recordOn(page)

  await chooseFromAccountMenu(other, 'Sign out')
  await prompt.getByRole('button', { name: 'End recording' }).click()
  await Promise.all([page, other].map(showsSignIn))
  expect(browser.faults()).toEqual([])
})

test('a tab that hangs does not hold up a sign-out, and keeps what it has recorded', async ({
  backend,
  onTestFinished,
}) => {
  const browser = await openWebBrowser(backend)
  onTestFinished(browser.close)
  const { page } = browser
  await startFromSidebar(page)
  await recordOn(page)
  const other = await browser.openTab('/published')
  let isHanging = true
  const hanging = page.evaluate((ms) => {
    const end = performance.now() + ms
    while (performance.now() < end);
  }, 15_000)
  void hanging.then(() => {
    isHanging = false
  })

  await chooseFromAccountMenu(other, 'Sign out')
  await showsSignIn(other)
  expect(isHanging).toBe(true)
  await hanging
  await page.getByText('The recording was interrupted').waitFor()
})
