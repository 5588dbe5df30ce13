import type { Page } from 'playwright-core'
import { exitOf } from '../lib/application'
import { attachToPage } from '../lib/attach-to-page'
import { ACCOUNT, expect, test } from '../lib/test'
import { clickTray, LEAVING_ROUTE, openLeavingPage } from './leaving-page'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a route that fails with 503 offers a retry that works, one with 404 offers none', async ({ app, backend }) => {
  const { page } = app
  const mend = () => backend.control({ do: 'mend', account: ACCOUNT })
  async function failProfile(status: number): Promise<void> {
    await mend()
    // Until it is mended, since the page also fetches the profile on its own.
    await backend.control({ do: 'rule', account: ACCOUNT, path: '/user/profile', status, times: 0 })
  }

  await failProfile(404)
  await app.navigate(LEAVING_ROUTE)
  await page.getByRole('heading', { name: 'Nothing found here' }).waitFor()
  expect(await button(page, 'Retry').count()).toBe(0)
  await button(page, 'Back').click()
  await page.waitForURL(({ pathname }) => pathname !== LEAVING_ROUTE)

  await failProfile(503)
  await app.navigate(LEAVING_ROUTE)
  await button(page, 'Details').click()
  await page.getByText('HTTP 503').waitFor()
  await mend()
  await button(page, 'Retry').click()
  await page.getByRole('heading', { name: 'Leaving' }).waitFor()
})

test('an unknown address and content that fails to render both lead back home', async ({ app }) => {
  const page = await openLeavingPage(app.page)
  await button(page, 'Crash').click()
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click()
  await page.waitForURL(({ pathname }) => pathname !== LEAVING_ROUTE)

  await app.navigate('/no/such/page')
  await page.getByRole('heading', { name: 'Page not found' }).waitFor()
  await page.getByRole('link', { name: 'Home' }).click()
  await page.getByRole('heading', { name: 'Page not found' }).waitFor({ state: 'detached' })
})

test('a page that hangs does not keep SIGTERM from ending the application', async ({ app }) => {
  const page = await openLeavingPage(app.page)
  await Promise.all([
    page.waitForEvent('console', (message) => message.text() === 'hanging'),
    page.evaluate(() => {
      setTimeout(() => {
        console.log('hanging')
        for (;;) {}
      })
    }),
  ])
  expect(await app.quit()).toBe(0)
  expect(app.output()).toContain('Terminated without the consent of every page')
})

test('a main page is reloaded three times, then gives way to the crash page, which does not block a quit', async ({
  app,
  backend,
}) => {
  const page = await openLeavingPage(app.page)
  await page.getByLabel('Upload under way').check()
  const mainPage = await attachToPage(page)
  // The page's loader reads the profile, which tells us that it is back.
  const countLoads = async () => (await backend.calls('/user/profile')).length

  for (let reload = 0; reload < 3; reload += 1) {
    const loads = await countLoads()
    await mainPage.crash()
    await expect.poll(countLoads, { timeout: 40_000 }).toBeGreaterThan(loads)
  }
  await mainPage.crash()
  await expect.poll(mainPage.url).toMatch(/^data:text\/html.*crashed%20repeatedly/)

  await clickTray(app, 'Quit')
  expect(await exitOf(app.process)).toBe(0)
})
