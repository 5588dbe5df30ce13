import { expect, test } from 'vitest'
import { nextRunAfter, writeEvent } from './next-run'

/** Summer time ends there at the end of Saturday, 24 October. */
const TIME = { hour: 9, minute: 30, timeZone: 'Europe/Berlin' }

test.each<[rule: string | undefined, after: string, next: string | null | undefined]>([
  [undefined, '2026-10-23T07:29:59Z', '2026-10-23T07:30:00.000Z'],
  [undefined, '2026-10-23T07:30:00Z', null],
  ['FREQ=DAILY', '2026-10-24T07:29:59Z', '2026-10-24T07:30:00.000Z'],
  ['FREQ=DAILY', '2026-10-24T07:30:00Z', '2026-10-25T08:30:00.000Z'],
  ['FREQ=DAILY;UNTIL=20261024T215959Z', '2026-10-24T07:29:59Z', '2026-10-24T07:30:00.000Z'],
  ['FREQ=DAILY;UNTIL=20261024T215959Z', '2026-10-24T07:30:00Z', null],
  ['FREQ=WEEKLY;BYDAY=FR', '2026-10-23T07:30:00Z', '2026-10-30T08:30:00.000Z'],
  ['FREQ=HOURLY;INTERVAL=4', '2026-10-23T11:29:59Z', '2026-10-23T11:30:00.000Z'],
  ['FREQ=HOURLY;INTERVAL=4', '2026-10-23T11:30:00Z', '2026-10-23T15:30:00.000Z'],
  ['FREQ=HOURLY;UNTIL=20261023', '2026-10-23T20:30:00Z', '2026-10-23T21:30:00.000Z'],
  ['FREQ=HOURLY;UNTIL=20261023', '2026-10-23T21:30:00Z', null],
  ['FREQ=SECONDLY', '2026-10-23T07:30:00Z', undefined],
])('a task from Friday at 9:30 with the rule %s runs after %s at %s', (rule, after, next) => {
  expect(nextRunAfter(writeEvent('2026-10-23', { ...TIME, rule }), Date.parse(after))).toBe(next)
})
