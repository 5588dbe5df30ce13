import { expect, test, vi } from 'vitest'
import type { EventTime } from '#shared/backend-api/calendar'
import { createReminders } from './reminders'
import { createStoredEvent, type StoredEvent } from './stored-event'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const AT_NINE = Date.parse('2025-05-14T09:00:00Z')

const timed = (start: number, end = start + HOUR_MS): EventTime => ({ allDay: false, start, end, timezone: 'UTC' })

function remind(title: string, time: EventTime, reminderMinutes: number | null, fields: Partial<StoredEvent> = {}) {
  return createStoredEvent({ eventId: title, time, ...fields }, { title, reminderMinutes })
}

function setUp(events: readonly StoredEvent[]) {
  const data = {
    notes: {},
    remindedUntil: AT_NINE - HOUR_MS,
    reminded: [],
    events: Object.fromEntries(events.map((event) => [event.eventId, event])),
  }
  const sent: string[] = []
  const pages = { areOpen: false }
  const sockets = {
    hasPages: () => pages.areOpen,
    sendChange: (_: string, name: string, { title }: { title?: string }) => sent.push(`${name} ${title}`),
  }
  const store = { all: () => [{ name: 'ida', data }].values(), save() {} }
  return {
    pages,
    start: () => createReminders({ store, sockets } as never),
    takeSent: () => sent.splice(0).map((line) => line.replace('EVENT_REMINDER ', '')),
  }
}

test('each reminder is sent once, also over a restart; a missed one is sent late, unless its event is over', async () => {
  const events = [
    remind('soon', timed(AT_NINE + 10 * MINUTE_MS), 10),
    remind('silent', timed(AT_NINE + 10 * MINUTE_MS), null),
    remind('short', timed(AT_NINE, AT_NINE), 0),
    remind('tomorrow', timed(AT_NINE + 24 * HOUR_MS), 1440),
    remind('weekly', timed(AT_NINE - 21 * 24 * HOUR_MS), 0, {
      recurrenceRule: 'FREQ=WEEKLY',
      exceptions: {
        '2025-05-21': { details: { reminderMinutes: 60 } },
      },
    }),
    remind('later', timed(AT_NINE + 3 * HOUR_MS), 60),
    remind('over by then', timed(AT_NINE + 2 * HOUR_MS), 5),
  ]
  const { start, takeSent, pages } = setUp(events)
  const first = start()
  first.sendDue(AT_NINE)
  expect(takeSent()).toEqual([])
  pages.areOpen = true
  first.sendDue(AT_NINE + 1000)
  expect(takeSent()).toEqual(['soon', 'short', 'tomorrow', 'weekly'])
  first.sendDue(AT_NINE + 31_000)
  await first.close()

  const second = start()
  second.sendDue(AT_NINE + MINUTE_MS)
  expect(takeSent()).toEqual([])
  second.sendDue(AT_NINE + 3.5 * HOUR_MS)
  expect(takeSent()).toEqual(['later'])

  const YEAR_MS = 365 * 24 * HOUR_MS
  for (const wrongMs of [-YEAR_MS, YEAR_MS]) {
    second.sendDue(AT_NINE + 4 * HOUR_MS + wrongMs)
    second.sendDue(AT_NINE + 4 * HOUR_MS)
    expect(takeSent()).toEqual([])
  }
  second.sendDue(AT_NINE + 7 * 24 * HOUR_MS - HOUR_MS)
  expect(takeSent()).toEqual(['weekly'])
  second.sendDue(AT_NINE + 7 * 24 * HOUR_MS)
  expect(takeSent()).toEqual([])
})

test('what a clock that was hours ahead has announced too early is announced again at its time', () => {
  const { start, takeSent, pages } = setUp([remind('briefing', timed(AT_NINE + 2 * HOUR_MS), 30)])
  pages.areOpen = true
  const reminders = start()
  const sentAt = [0, 2, 0, 1, 1.5, 1.6].map((hours) => {
    reminders.sendDue(AT_NINE + hours * HOUR_MS)
    return takeSent().length
  })
  expect(sentAt).toEqual([0, 1, 0, 0, 1, 0])
})

test('a journey to the west, where the same day begins once more, brings no second reminder', () => {
  vi.stubEnv('TZ', 'Europe/Berlin')
  const fair = remind('fair', { allDay: true, startDate: '2025-05-15', endDate: '2025-05-15' }, 0)
  const { start, takeSent, pages } = setUp([fair])
  pages.areOpen = true
  const reminders = start()
  reminders.sendDue(Date.parse('2025-05-15T00:00+02:00'))
  expect(takeSent()).toEqual(['fair'])
  vi.stubEnv('TZ', 'America/New_York')
  reminders.sendDue(Date.parse('2025-05-15T00:00-04:00'))
  expect(takeSent()).toEqual([])
  vi.unstubAllEnvs()
})
