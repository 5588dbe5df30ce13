/*
 * Links an Outlook account to the calendar and checks what its events then do, once in the desktop
 * application and once in a web browser. The desktop test plays the user's browser itself: it
 * fetches the provider's callback and can hand the result back as a link through a second start.
 * The browser test clicks through the real popup instead. The desktop test is one chain: each
 * backend instruction is given just before the rename it should affect, and the title left by one
 * step is the one the next step looks for.
 */
import type { Page } from 'playwright-core'
import { exitOf, spawnApplication } from '../lib/application'
import { ACCOUNT, expect, type LaunchedApp, test } from '../lib/test'
import { openWebBrowser } from '../lib/web-browser'
import { calendarOf } from './calendar-page'

const SLOW = { timeout: 15_000 }

async function openCalendar(page: Page) {
  const calendar = calendarOf(page)
  await calendar.grid.waitFor()
  // Strips the first word and the part after the last comma from a label. "09:00 Tea, cake,
  // Monday" would become "Tea, cake", so commas inside a title survive. Both ends go in one call
  // only because of the g flag.
  const titles = async () => (await calendar.events()).map((event) => event.replace(/^\S+ |, [^,]*$/g, ''))
  return { ...calendar, titles, add: page.getByRole('button', { name: 'Add: Outlook' }) }
}

/** Answers the provider's page as the user's browser would, and returns the link back into the application. */
async function answer(authUrl: string, choice: 'allow' | 'refuse'): Promise<string> {
  // The query stays as it is: "/authorise?x=1" becomes "/callback?x=1&answer=allow".
  const callback = `${authUrl.replace('/authorise?', '/callback?')}&answer=${choice}`
  // The redirect must stay unfollowed, because the outcome is read from its Location header.
  const { headers } = await fetch(callback, { redirect: 'manual' })
  const status = new URL(headers.get('location') ?? '', authUrl).searchParams.get('status')
  return `tessaloom-global://app/mcp/result?status=${status}&target=calendar`
}

/** The system starts the application again with the link, and the running one takes it over. */
async function followLink(app: LaunchedApp, link: string): Promise<void> {
  // The second start gets the config folder of the running application, and waiting for its exit
  // means the handover process has ended before the test goes on.
  await exitOf(spawnApplication({ XDG_CONFIG_HOME: app.configFolder }, [link]))
}

test('an account is linked in the system browser, and its events are written through the provider', async ({
  app,
  backend,
  expectedFaults,
}) => {
  expectedFaults.push(/fetch|ERR/i)
  let { page } = app
  await app.navigate('/calendar?view=week')
  let calendar = await openCalendar(page)
  await calendar.add.click()
  const refused = await app.nextCall('shell.openExternal')
  await followLink(app, await answer(String(refused.details), 'refuse'))
  await calendar.add.click()
  expect(await calendar.titles()).not.toContain('Loan agreement')
  // Passing the number of the first call asks for a later one, so the refused page is not answered
  // again.
  const allowed = await app.nextCall('shell.openExternal', refused.number)
  // The returned link is dropped on purpose of the check below: the connection has to show up
  // without followLink.
  await answer(String(allowed.details), 'allow')
  await calendar.toast('Outlook connected').waitFor()
  await expect.poll(calendar.titles, SLOW).toContain('Loan agreement')

  async function rename(from: string, to: string): Promise<void> {
    await calendar.grid.getByRole('button', { name: from }).click()
    await page.getByRole('button', { name: 'Edit event' }).click()
    await page.getByRole('textbox', { name: 'Add a title' }).fill(to)
    await page.keyboard.press('Enter')
  }
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/calendar/external/upsert', drop: 'after', times: 3 })
  await rename('Loan agreement', 'Loan signed')
  await calendar.toast('Saving in Outlook…').waitFor()
  // Read once, without polling: the new title has to be visible while the change is still being
  // saved.
  expect(await calendar.titles()).toContain('Loan signed')
  await calendar.toast('Saved in Outlook').waitFor()

  await backend.control({ do: 'external', account: ACCOUNT, outcome: 'failed', partial: true, polls: 1 })
  await rename('Loan signed', 'Loan cancelled')
  await calendar.toast('did not fully reach Outlook').waitFor()
  await calendar.grid.getByRole('button', { name: 'Loan cancelled' }).click()
  // Matches by the start of the name, since undoing turns "Loan cancelled" back into "Loan signed"
  // while the dialog is open.
  const detail = page.getByRole('dialog', { name: /^Loan/ })
  expect(await detail.getByRole('button', { name: 'Edit event' }).count()).toBe(0)
  await detail.getByRole('button', { name: 'Undo change' }).click()
  await detail.getByRole('button', { name: 'Edit event' }).waitFor()
  await page.keyboard.press('Escape')
  // Comparing the whole list of Loan titles also catches a cancelled copy left beside the restored
  // event.
  await expect
    .poll(async () => (await calendar.titles()).filter((title) => title.startsWith('Loan')))
    .toEqual(['Loan signed'])

  await backend.control({ do: 'external', account: ACCOUNT, polls: 3 })
  await rename('Loan signed', 'Loan renewed')
  await calendar.toast('Saving in Outlook…').waitFor()
  // The restart comes without waiting for "Saved in Outlook", so the new start has to deal with an
  // unfinished change.
  const again = await app.restart()
  page = again.page
  await again.navigate('/calendar?view=week')
  calendar = await openCalendar(page)
  await calendar.grid.getByRole('button', { name: 'Loan renewed' }).click()
  // It is locked until the provider has confirmed the change.
  await page.getByRole('button', { name: 'Edit event' }).waitFor()
})

test('in a browser only the provider’s consent links an account, not a refusal, a closed popup or a forged message', async ({
  backend,
}) => {
  const browser = await openWebBrowser(backend, { route: '/calendar?view=week' })
  const { page, context } = browser
  const calendar = await openCalendar(page)
  async function openPopup(): Promise<Page> {
    // The wait for the new page begins before the click; the other way round, a fast popup could
    // open unnoticed.
    const [popup] = await Promise.all([context.waitForEvent('page'), calendar.add.click()])
    await popup.getByRole('link', { name: 'Allow' }).waitFor()
    return popup
  }
  const press = (popup: Page, name: string) =>
    Promise.all([popup.waitForEvent('close'), popup.getByRole('link', { name }).click()])

  await press(await openPopup(), 'Refuse')
  await calendar.toast('Outlook was not connected').waitFor()

  const popup = await openPopup()
  // Sends a success over both the broadcast channel and window messaging while the popup is still
  // undecided. Neither may link the account.
  await page.evaluate(() => {
    const result = { status: 'success' }
    new BroadcastChannel('tessaloom:mcp-oauth').postMessage(result)
    window.postMessage({ type: 'tessaloom:mcp-oauth-result', result }, '*')
  })
  await popup.close()
  await calendar.add.waitFor()
  expect(await calendar.titles()).not.toContain('Loan agreement')

  await press(await openPopup(), 'Allow')
  await expect.poll(calendar.titles, SLOW).toContain('Loan agreement')
  // Exactly one copy may exist after three popups; a second link would list the event twice.
  const titles = await calendar.titles()
  expect(titles.filter((title) => title === 'Loan agreement')).toHaveLength(1)
  await browser.close()
})
