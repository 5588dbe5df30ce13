import { expect, test } from 'vitest'
import { addMonths, isDay } from './day'
import { expandRecurrence } from './expand-recurrence'
import { buildRecurrenceRule, formatRecurrenceUntil, parseRecurrence, parseUntilDate, weekdayOrdinalOf } from './rrule'
import { shiftSpanByZonedDays } from './zoned-time'

test.each([
  ['FREQ=WEEKLY;BYDAY=MO,WE', '2024-05-06', '2024-05-20', '05-06 05-08 05-13 05-15 05-20'],
  ['RRULE:freq=daily;interval=2', '2024-05-06', '2024-05-11', '05-06 05-08 05-10'],
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=TU,SU', '2024-05-07', '2024-05-31', '05-07 05-12 05-21 05-26'],
  ['FREQ=MONTHLY;BYMONTHDAY=31', '2024-01-31', '2024-05-31', '01-31 03-31 05-31'],
  ['FREQ=MONTHLY;BYDAY=-1FR', '2024-02-23', '2024-04-30', '02-23 03-29 04-26'],
  ['FREQ=YEARLY', '2024-02-29', '2028-12-31', '02-29 02-29'],
  ['FREQ=DAILY;UNTIL=20240508', '2024-05-06', '2024-05-31', '05-06 05-07 05-08'],
  ['FREQ=DAILY;UNTIL=20240508T035959Z', '2024-05-06', '2024-05-31', '05-06 05-07'],
])('%s from %s to %s', (rule, start, to, days) => {
  const found = expandRecurrence(rule, start, '2024-01-01', to, 'America/New_York')
  expect(found?.map((day) => day.slice(5)).join(' ')).toBe(days)
})

test('rules outside the subset are refused instead of being misread', () => {
  const rules = [
    'FREQ=WEEKLY;COUNT=5',
    'FREQ=DAILY;INTERVAL=0',
    'FREQ=DAILY;INTERVAL=100',
    'FREQ=DAILY;BYDAY=MO',
    'FREQ=WEEKLY;BYDAY=1MO',
    'FREQ=MONTHLY;BYDAY=FR',
    'FREQ=MONTHLY;BYDAY=5MO',
    'FREQ=MONTHLY;BYDAY=1MO;BYMONTHDAY=1',
    'FREQ=YEARLY;BYMONTH=3,4',
    'FREQ=DAILY;UNTIL=20240231',
    'FREQ=DAILY;=1',
  ]
  expect(rules.filter((rule) => parseRecurrence(rule, '2024-05-06') !== null)).toEqual([])
})

test.each([
  ['RRULE:FREQ=WEEKLY;BYDAY=WE,MO;INTERVAL=1', 'FREQ=WEEKLY;BYDAY=MO,WE'],
  ['FREQ=MONTHLY;BYMONTHDAY=15,1,15', 'FREQ=MONTHLY;BYMONTHDAY=1,15'],
  ['FREQ=YEARLY;BYMONTH=3;BYMONTHDAY=15', 'FREQ=YEARLY'],
  ['FREQ=WEEKLY;UNTIL=20260731', 'FREQ=WEEKLY;BYDAY=WE;UNTIL=20260731T155959Z'],
])('%s is written back as %s', (text, written) => {
  const rule = parseRecurrence(text, '2026-07-08')
  expect(rule && buildRecurrenceRule(rule, { day: '2026-07-08', allDay: false, timeZone: 'Asia/Shanghai' })).toBe(
    written,
  )
})

test('an end day survives the round trip through UTC', () => {
  const until = formatRecurrenceUntil('2026-07-31', 'America/New_York')
  expect([until, parseUntilDate(until, 'America/New_York')]).toEqual(['20260801T035959Z', '2026-07-31'])
})

test.each([
  ['keeps its time', '2024-03-30T08:00Z', '2024-03-30T09:00Z', '2024-03-31T07:00Z', '2024-03-31T08:00Z'],
  [
    'in the skipped hour keeps its length',
    '2024-03-30T01:30Z',
    '2024-03-30T02:00Z',
    '2024-03-31T01:30Z',
    '2024-03-31T02:00Z',
  ],
  [
    'in the repeated hour takes the first',
    '2024-10-26T00:15Z',
    '2024-10-26T00:45Z',
    '2024-10-27T00:15Z',
    '2024-10-27T00:45Z',
  ],
  [
    'that ends after the repeated hour keeps its end',
    '2024-10-26T00:30Z',
    '2024-10-26T01:30Z',
    '2024-10-27T00:30Z',
    '2024-10-27T02:30Z',
  ],
  ['over night keeps its end', '2024-03-29T22:00Z', '2024-03-30T06:00Z', '2024-03-30T22:00Z', '2024-03-31T05:00Z'],
])('across a change of the clocks, an event %s', (_, start, end, ...expected) => {
  const moved = shiftSpanByZonedDays({ start: Date.parse(start), end: Date.parse(end) }, 1, 'Europe/Berlin')
  expect([moved.start, moved.end]).toEqual(expected.map(Date.parse))
})

test('a fifth weekday of a month is its last', () => {
  expect(['2024-05-07', '2024-05-28', '2024-05-29'].map(weekdayOrdinalOf)).toEqual([1, 4, -1])
})

test('days are checked against the calendar, and months clamp their last day', () => {
  expect(['2024-02-29', '2023-02-29', '2024-13-01', '2024-1-1'].map(isDay)).toEqual([true, false, false, false])
  expect([addMonths('2024-01-31', 1), addMonths('2024-01-31', -2)]).toEqual(['2024-02-29', '2023-11-30'])
})
