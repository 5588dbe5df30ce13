import { expect, test } from 'vitest'
import { describeRunDay } from './describe-schedule'
import { patchScheduleIcs, type SchedulePickerDiff } from './schedule-event'
import { applyPicker, canEnd, defaultCycle, readPickers, type SchedulePickers } from './schedule-pickers'
import { mergeScheduleRrule, parseScheduleRrule } from './schedule-rrule'

const CONTEXT = { today: { y: 2025, m: 5, d: 14 }, timeZone: 'Europe/Berlin' }
const START = 'DTSTART;TZID=Europe/Berlin:20250502T160000'

const event = (...lines: string[]) => ['BEGIN:VEVENT', ...lines, 'END:VEVENT'].join('\n')
const weekly = { freq: 'WEEKLY', interval: 1, byDay: ['TU', 'TH'] } as const

test.each<{ change: string; text: string; diff: SchedulePickerDiff; result: string | undefined }>([
  {
    change: 'a time leaves everything else as it is written',
    text: event('X-ROOM:2', START, 'RRULE:freq=weekly;BYDAY=FR;BYDAY=FR;WKST=SU', 'RRULE:FREQ=DAILY').replaceAll(
      '\n',
      '\r\n',
    ),
    diff: { executionTime: { hour: 7, minute: 5 } },
    result: event(
      'X-ROOM:2',
      'DTSTART;TZID=Europe/Berlin:20250502T070500',
      'RRULE:freq=weekly;BYDAY=FR;BYDAY=FR;WKST=SU',
      'RRULE:FREQ=DAILY',
    ).replaceAll('\n', '\r\n'),
  },
  {
    change: 'a cycle keeps unknown parts in their place and drops later duplicates',
    text: event(START, '  RRULE:FREQ=WEEKLY;BYDAY=MO;WKST=SU;BYDAY=WE;BYSETPOS=1'),
    diff: { cycle: weekly },
    result: event(START, '  RRULE:FREQ=WEEKLY;BYDAY=TU,TH;WKST=SU;BYSETPOS=1;INTERVAL=1'),
  },
  {
    change: 'a cycle without weekdays removes them',
    text: event(START, 'RRULE:FREQ=WEEKLY;INTERVAL=1;BYDAY=MO,WE'),
    diff: { cycle: { freq: 'DAILY', interval: 1 } },
    result: event(START, 'RRULE:FREQ=DAILY;INTERVAL=1'),
  },
  {
    change: 'an end counts its last day in full',
    text: event(START, 'RRULE:FREQ=DAILY'),
    diff: { until: { y: 2025, m: 9, d: 30 } },
    result: event(START, 'RRULE:FREQ=DAILY;UNTIL=20250930T235959'),
  },
  {
    change: 'no end removes the part',
    text: event(START, 'RRULE:FREQ=DAILY;UNTIL=20250930T235959;INTERVAL=2'),
    diff: { until: null },
    result: event(START, 'RRULE:FREQ=DAILY;INTERVAL=2'),
  },
  {
    change: 'a single run replaces the rule',
    text: event(START, 'RRULE:FREQ=DAILY'),
    diff: { onceAt: { y: 2025, m: 5, d: 22, hour: 8, minute: 0 } },
    result: event('DTSTART;TZID=Europe/Berlin:20250522T080000'),
  },
  {
    change: 'a repetition is added to a single run',
    text: event(START),
    diff: { cycle: weekly },
    result: event(START, 'RRULE:FREQ=WEEKLY;INTERVAL=1;BYDAY=TU,TH'),
  },
  {
    change: 'a text without a start is replaced',
    text: 'SUMMARY:Tides',
    diff: { cycle: weekly },
    result: event('DTSTART;TZID=Europe/Berlin:20250514T090000', 'RRULE:FREQ=WEEKLY;INTERVAL=1;BYDAY=TU,TH'),
  },
  { change: 'nothing changes nothing', text: event(START), diff: {}, result: undefined },
])('$change', ({ text, diff, result }) => {
  expect(patchScheduleIcs(text, diff, CONTEXT)).toBe(result)
})

test('reads a rule as far as the pickers can show it', () => {
  expect(parseScheduleRrule('freq=weekly; BYDAY = we,MO;INTERVAL=0;UNTIL=20250930')).toEqual({
    freq: 'WEEKLY',
    interval: 1,
    byDay: ['MO', 'WE'],
    until: { y: 2025, m: 9, d: 30 },
  })
  const cycleOf = (rule: string) => readPickers(event(START, `RRULE:${rule}`), CONTEXT.today).cycle
  expect(cycleOf('FREQ=WEEKLY')).toEqual({ freq: 'WEEKLY', interval: 1, byDay: ['FR'] })
  expect(cycleOf('FREQ=DAILY;BYDAY=MO,TU')).toEqual({ freq: 'WEEKLY', interval: 1, byDay: ['MO', 'TU'] })
  for (const rule of ['FREQ=YEARLY', 'FREQ=MONTHLY;BYDAY=2TU', 'FREQ=DAILY;COUNT=3', 'BYDAY=MO'])
    expect(cycleOf(rule)).toEqual({ freq: 'CUSTOM' })
})

test('takes what it applies out of the map of changes', () => {
  const updates = new Map([
    ['FREQ', 'DAILY'],
    ['UNTIL', null],
  ])
  expect([mergeScheduleRrule('FREQ=WEEKLY;;WKST=SU', updates), [...updates.keys()]]).toEqual([
    'FREQ=DAILY;WKST=SU',
    ['UNTIL'],
  ])
})

test('never makes a rule without a frequency, nor moves the first day with the time', () => {
  const pick = (text: string, fields: Partial<SchedulePickers>) => {
    const [picker] = Object.keys(fields) as (keyof SchedulePickers)[]
    return applyPicker(text, picker ?? 'time', { ...readPickers(text, CONTEXT.today), ...fields }, CONTEXT)
  }
  const until = { y: 2025, m: 9, d: 30 }
  for (const text of ['', event(START), event(START, 'RRULE:BYDAY=MO'), event('RRULE:FREQ=DAILY')])
    expect([canEnd(text), pick(text, { until })]).toEqual([false, undefined])
  expect(canEnd(event(START, 'RRULE:FREQ=YEARLY'))).toBe(true)
  const time = { hour: 7, minute: 30 }
  expect(pick(event('DTSTART;VALUE=DATE:20250502', 'RRULE:FREQ=WEEKLY'), { time })).toBe(
    event('DTSTART;TZID=Europe/Berlin:20250502T073000', 'RRULE:FREQ=WEEKLY'),
  )
})

test('a newly chosen time is one on this device’s clock; other changes keep the zone', () => {
  const start = 'DTSTART;TZID=America/New_York:20250502T160000'
  const text = event(start, 'RRULE:FREQ=DAILY')
  const draft = readPickers(text, CONTEXT.today)
  expect(applyPicker(text, 'time', { ...draft, time: { hour: 7, minute: 30 } }, CONTEXT)).toBe(
    event('DTSTART;TZID=Europe/Berlin:20250502T073000', 'RRULE:FREQ=DAILY'),
  )
  expect(applyPicker(text, 'cycle', { ...draft, cycle: weekly }, CONTEXT)).toContain(start)
})

test('the next run is named by its distance for six days, and a task that is to run once does so at its next time', () => {
  const now = new Date(2025, 4, 14, 16, 0)
  const dayOf = (day: number, hour: number) => describeRunDay(new Date(2025, 4, day, hour).getTime(), now.getTime())
  expect([dayOf(13, 23), dayOf(14, 0), dayOf(15, 0), dayOf(20, 23), dayOf(21, 0)]).toEqual([
    'May 13',
    'today',
    'tomorrow',
    'in 6 days',
    'May 21',
  ])

  const start = { y: 2025, m: 5, d: 1, hour: 16, minute: 0 }
  const dayAt = (ms: number) => defaultCycle('ONCE', start, now.getTime() + ms)
  expect([dayAt(-1), dayAt(0)]).toMatchObject([{ onceAt: { d: 14 } }, { onceAt: { d: 15 } }])
})
