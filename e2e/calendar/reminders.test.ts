import { MINUTE_MS } from '#shared/calendar-domain/day'
import { pathOf } from '../chat/chat-page'
import type { RecordedCall } from '../lib/application'
import { ACCOUNT, expect, test } from '../lib/test'

test('an event’s reminder is shown once, also after a restart, and leads to its day', async ({ app, backend }) => {
  const { page } = app
  async function addEvent(title: string): Promise<void> {
    const start = Date.now() + 10 * MINUTE_MS
    const time = { allDay: false, start, end: start + MINUTE_MS, timezone: 'UTC' }
    await fetch(`${backend.apiUrl}/calendar/event/add`, {
      method: 'POST',
      headers: { 'x-access-token': `dev-${ACCOUNT}`, 'content-type': 'application/json', connection: 'close' },
      body: JSON.stringify({ title, ...time, reminderMinutes: 10 }),
    })
  }

  await addEvent('Catch the ferry')
  await backend.control({ do: 'tick' })
  const { details } = await app.nextCall('Notification.show')
  expect(details).toMatchObject({ title: 'Catch the ferry', body: expect.stringMatching(/ · .*\d:\d\d/) })
  await app.control({ command: 'trigger', target: (details as { target: string }).target, event: 'click' })
  await expect.poll(pathOf(page)).toBe('/calendar')
  expect(await page.evaluate(() => location.href)).toMatch(/date=\d{4}-\d\d-\d\d/)

  await backend.stop()
  const connected = page.waitForEvent('websocket')
  await backend.start()
  await connected
  // With notifications off, the window tells it.
  await page.evaluate(() => localStorage.setItem('tessaloom.notification.system-enabled', 'false'))
  await page.reload()
  await page.getByRole('button', { name: 'Today' }).waitFor()
  await addEvent('Feed the cat')
  await backend.control({ do: 'tick' })
  const toasts = page.locator('[data-slot="toast"]')
  await toasts.getByText('Feed the cat').waitFor()
  expect(await toasts.count()).toBe(1)
  const calls = (await app.control({ command: 'list' })) as RecordedCall[]
  expect(calls.filter(({ name }) => name === 'Notification.show')).toHaveLength(1)
})
