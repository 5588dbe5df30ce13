/*
 * Checks that a reminder reaches the user once and in the right place: as a system notification,
 * or as a toast in the window when the system cannot or may not show it. A fixture ticks the
 * backend during every test, and remind adds an event whose reminder falls due about a second
 * later. The tests then read the recorded notification calls or count toasts. Settings, privacy
 * answers and open windows have to be in place before remind is called, as there is little time
 * afterwards. The last two tests also control the clock of the page.
 */
import { rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { MINUTE_MS } from '#shared/calendar-domain/day'
import { pathOf } from '../chat/chat-page'
import { chooseFromAccountMenu, signInByCode } from '../lib/account-menu'
import type { RecordedCall } from '../lib/application'
import type { Backend } from '../lib/backend'
import { openDesktop } from '../lib/desktop'
import { ACCOUNT, test as base, expect } from '../lib/test'
import { openWebBrowser } from '../lib/web-browser'
import { post } from '../note/note-page'
import { openSettings } from '../settings/voice-user'

/**
 * Being automatic, the fixture runs for each test here without being named in its arguments.
 * Failed ticks are swallowed, as a rejection inside the interval would go unhandled; the next tick
 * follows 300 ms later.
 */
const test = base.extend<{ clock: undefined }>({
  clock: [
    async ({ backend }, use) => {
      // It may be stopped at the moment.
      const clock = setInterval(() => backend.control({ do: 'tick' }).catch(() => {}), 300)
      // What follows use is the teardown. Without it the interval would outlive the test and keep
      // calling its backend.
      await use(undefined)
      clearInterval(clock)
    },
    { auto: true },
  ],
})

/** Adds an event of which the user is reminded in a second. */
async function remind(backend: Backend, title: string): Promise<void> {
  // The reminder is set ten minutes before the start. Added at 12:00:00, the event starts at
  // 12:10:01 and the reminder is due at 12:00:01.
  const start = Date.now() + 10 * MINUTE_MS + 1000
  const time = { allDay: false, start, end: start + MINUTE_MS, timezone: 'UTC' }
  await post(backend, ACCOUNT, '/calendar/event/add', { title, ...time, reminderMinutes: 10 })
}

test('an event’s reminder is shown once, also after a restart, and leads to its day', async ({ app, backend }) => {
  const { page } = app
  await remind(backend, 'Catch the ferry')
  const { details } = await app.nextCall('Notification.show')
  expect(details).toMatchObject({ title: 'Catch the ferry', body: expect.stringMatching(/ · .*\d:\d\d/) })
  await app.control({ command: 'trigger', target: (details as { target: string }).target, event: 'click' })
  await expect.poll(pathOf(page)).toBe('/calendar')
  expect(await page.evaluate(() => location.href)).toMatch(/date=\d{4}-\d\d-\d\d/)

  // After this restart the ferry reminder must not come again. The toast count of one and the
  // single recorded notification at the end both depend on that.
  await backend.stop()
  await backend.start()
  // With notifications off, the window tells it.
  await page.evaluate(() => localStorage.setItem('tessaloom.notification.system-enabled', 'false'))
  // A page gets no storage event for its own write, so the reload makes it start with the new
  // setting.
  await page.reload()
  await remind(backend, 'Feed the cat')
  const toasts = page.locator('[data-slot="toast"]')
  await toasts.getByText('Feed the cat').waitFor()
  expect(await toasts.count()).toBe(1)
  // Leaves the calendar first, so that the path checked after "Show" proves a navigation.
  await app.navigate('/boards')
  await toasts.getByRole('button', { name: 'Show' }).click()
  await expect.poll(pathOf(page)).toBe('/calendar')

  const settings = await openSettings(app)
  await settings.waitForLoadState('networkidle')
  // An own property shadows the getter of the document, so the main window takes itself for
  // hidden. The toast is then expected in the settings window, while its button must still move
  // the main window and leave the settings where they are.
  await page.evaluate(() => Object.defineProperty(document, 'hidden', { value: true }))
  await remind(backend, 'Water the plants')
  await settings.locator('[data-slot="toast"]').getByRole('button', { name: 'Show' }).click()
  await expect.poll(pathOf(page)).toBe('/calendar')
  expect(pathOf(settings)()).toBe('/settings')
  // Three reminders were due, but only the first came while system notifications were on.
  const calls = (await app.control({ command: 'list' })) as RecordedCall[]
  expect(calls.filter(({ name }) => name === 'Notification.show')).toHaveLength(1)
})

test('where the system shows no notifications, the window reminds, and the settings say so', async ({
  launch,
  backend,
  onTestFinished,
}) => {
  const privacyFile = path.join(tmpdir(), `tessaloom-privacy-${crypto.randomUUID()}.json`)
  onTestFinished(() => rm(privacyFile))
  await writeFile(privacyFile, '{"notifications":"undetermined"}')
  const app = await launch({ env: { HOST_PRIVACY_FILE: privacyFile } })
  const toasts = app.page.locator('[data-slot="toast"]')
  await remind(backend, 'Catch the ferry')
  await toasts.getByText('Catch the ferry').waitFor()
  // While the permission is undetermined, the toast appears and the system notification is closed
  // as well.
  await app.nextCall('Notification.close')

  // Rewritten while the application runs, so the denial has to take effect without a new start.
  await writeFile(privacyFile, '{"notifications":"denied"}')
  await remind(backend, 'Feed the cat')
  await toasts.getByText('Feed the cat').waitFor()
  const settings = await openSettings(app, 'Notifications')
  await settings.getByRole('button', { name: 'Send a test' }).click()
  await settings.getByText('The notification could not be shown.').waitFor()
})

test('a reminder that the desktop takes away after some seconds stays in the window', async ({
  launch,
  backend,
  onTestFinished,
}) => {
  const desktop = await openDesktop()
  onTestFinished(desktop.close)
  // Notifications are only recorded while a program controls the runtime.
  const app = await launch({ env: { ...desktop.env, HOST_CONTROL: '' } })
  await remind(backend, 'Catch the ferry')
  const toast = app.page.locator('[data-slot="toast"]').getByText('Catch the ferry')
  await toast.waitFor()
  // Outlasts the seconds after which the desktop removes its notification; the toast must not go
  // with it.
  await app.page.waitForTimeout(10_000)
  expect(await toast.isVisible()).toBe(true)
})

test('the next user of the computer finds no reminder of the last one', async ({ app, backend }) => {
  const { page } = app
  await remind(backend, 'Catch the ferry')
  const { details } = await app.nextCall('Notification.show')
  // The first reminder is now a system notification and the next one becomes a toast, so signing
  // out has both kinds to clear.
  await page.evaluate(() => localStorage.setItem('tessaloom.notification.system-enabled', 'false'))
  await page.reload()
  await remind(backend, 'Feed the cat')
  const toasts = page.locator('[data-slot="toast"]')
  await toasts.getByText('Feed the cat').waitFor()

  await chooseFromAccountMenu(page, 'Sign out')
  expect((await app.nextCall('Notification.close')).details).toEqual({ target: (details as { target: string }).target })
  await signInByCode(page, 'bo@reading-room.example')
  await toasts.getByText('Signed in').waitFor()
  // The one toast left is "Signed in"; a remaining "Feed the cat" would make it two.
  expect(await toasts.count()).toBe(1)
})

test('one of several tabs shows a reminder, until it is closed', async ({ backend }) => {
  const browser = await openWebBrowser(backend, { route: '/boards' })
  const tabs = [browser.page, await browser.openTab('/calendar')]
  await Promise.all(tabs.map((tab) => tab.waitForLoadState('networkidle')))
  // Playwright installs the clock for the whole browser context, so moving it forward below
  // affects both tabs.
  await browser.page.clock.install()
  await remind(backend, 'Catch the ferry')
  // Sums over the tabs, because it does not matter which of them shows the reminder: 1 + 0 and 0 +
  // 1 both pass.
  const countShown = async () => {
    const counts = tabs.map((tab) => tab.locator('[data-slot="toast"]').getByText('Catch the ferry').count())
    return (await Promise.all(counts)).reduce((sum, count) => sum + count, 0)
  }
  await expect.poll(countShown).toBe(1)
  await tabs[0]?.waitForTimeout(1000)
  // Jumps ten minutes ahead. The toast must neither expire nor appear in the other tab.
  await browser.page.clock.fastForward('10:00')
  await tabs[0]?.waitForTimeout(1000)
  expect(await countShown()).toBe(1)
  await browser.close()
})

test('a todo turns red once its minute is over, while the calendar stays open', async ({ backend }) => {
  const todo = { todoId: 'tea', content: 'Make tea', groupId: null, createTime: 1, type: 1, isCompleted: false }
  const due = new Date(Date.now() + 5 * MINUTE_MS)
  const date = new Date(due).setSeconds(0, 0)
  const value = [{ ...todo, date, time: due.toTimeString().slice(0, 5) }]
  await backend.control({ do: 'state', account: ACCOUNT, set: { path: 'todos', value } })
  const browser = await openWebBrowser(backend, { route: '/calendar' })
  // The reload lets the page start under the installed clock, so its timers follow runFor.
  await browser.page.clock.install()
  await browser.page.reload()
  const label = browser.page.getByRole('button', { name: 'Edit Make tea' }).locator('svg')
  const colorOf = () => label.evaluate((element) => getComputedStyle(element).color)
  const before = await colorOf()
  await browser.page.clock.runFor('07:00')
  await expect.poll(colorOf).not.toBe(before)
  await browser.close()
})
