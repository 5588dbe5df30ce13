import { expect, onTestFinished, test, vi } from 'vitest'
import { computeDayMarkers } from '../data/day-markers'
import { allDay, event, MONDAY, timed, WEEK } from '../events.fixture'
import type { CalendarEvent } from '../model/calendar-event'
import { splitTimedEventByDay } from '../model/day-placement'
import { layoutMonth, monthLineCapacity } from '../month/month-layout'
import { buildTimedDayBuckets, layoutDayColumn } from '../time-grid/day-column-layout'
import type { TodoTarget } from '../todos/grouped-todos'

const todoAt = (timeMin: number): TodoTarget => ({
  todo: {
    todoId: String(timeMin),
    createTime: 0,
    content: '',
    priority: 'normal',
    day: MONDAY,
    timeMin,
    isCompleted: false,
  },
})

function layout(hours: [number, number][], todoMinutes: number[] = []) {
  const events = hours.map(([from, to], index) => event(String(index), timed(MONDAY, from, to)))
  return layoutDayColumn(buildTimedDayBuckets(events, [MONDAY]).get(MONDAY) ?? [], todoMinutes.map(todoAt))
}
const places = (items: readonly { leftPct: number; widthPct: number }[]) =>
  items.map(({ leftPct, widthPct }) => `${leftPct}+${widthPct}`)
const same = (count: number) => Array.from({ length: count }, (): [number, number] => [9, 10])

test('an event is cut at midnight, and leaves no piece on the day at whose start it ends', () => {
  expect(splitTimedEventByDay(timed(MONDAY, 22, 26), WEEK)).toMatchObject([
    { day: MONDAY, startMin: 1320, endMin: 1440, continuesBefore: false, continuesAfter: true },
    { day: WEEK[1], startMin: 0, endMin: 120, continuesBefore: true, continuesAfter: false },
  ])
  // The last covered day is taken one millisecond before the end, so an end at exactly 24:00 adds
  // no Tuesday piece.
  expect(splitTimedEventByDay(timed(MONDAY, 23, 24), WEEK)).toMatchObject([{ endMin: 1440, continuesAfter: false }])
})

test('on the days when the clocks change, events are placed by the time on the clock', () => {
  vi.stubEnv('TZ', 'America/New_York')
  // Restores the zone even when an expectation fails; otherwise later tests would run in New York
  // time.
  onTestFinished(() => void vi.unstubAllEnvs())
  // Asks only for the UTC date of the start, which works because each start below falls on the
  // same date in New York.
  const place = (startUtc: string, endUtc: string) =>
    splitTimedEventByDay({ kind: 'timed', startUtc, endUtc, timeZone: 'UTC' }, [startUtc.slice(0, 10)]).map(
      ({ startMin, endMin }) => [startMin, endMin],
    )
  // 01:00 to 04:00 on the clock, although only two hours pass, because 02:00 to 03:00 is skipped.
  expect(place('2024-03-10T06:00Z', '2024-03-10T08:00Z')).toEqual([[60, 240]])
  expect(place('2024-11-03T14:00Z', '2024-11-04T04:30Z')).toEqual([[540, 1410]])
  // Starts at 01:30 and ends at 01:15 after the clocks went back. The end of 75 is raised to the
  // start, 90, so the length is never negative.
  expect(place('2024-11-03T05:30Z', '2024-11-03T06:15Z')).toEqual([[90, 90]])
})

test('events that only touch keep the full width; two that overlap, or are too short not to, share it', () => {
  expect(
    places(
      layout([
        [9, 10],
        [10, 11],
      ]).blocks,
    ),
  ).toEqual(['0+100', '0+100'])
  expect(
    places(
      layout([
        [9, 10],
        [9.5, 10.5],
      ]).blocks,
    ),
  ).toEqual(['0+50', '50+50'])
  // 9:00 to 9:06 and 9:12 to 9:18 do not overlap in time, yet they must share the width.
  expect(
    places(
      layout([
        [9, 9.1],
        [9.2, 9.3],
      ]).blocks,
    ),
  ).toEqual(['0+50', '50+50'])
})

test('a crowded column draws one extra event, and puts several into a marker that lists all', () => {
  expect(layout(same(5))).toMatchObject({ blocks: { length: 5 }, overflows: [] })
  // Four of seven are drawn and three hidden, but the marker's list holds all seven, including the
  // drawn ones.
  expect(layout(same(7))).toMatchObject({
    blocks: { length: 4 },
    overflows: [{ hiddenCount: 3, blocks: { length: 7 } }],
  })
})

test('close todos share a chip, which takes a strip beside several events and never passes midnight', () => {
  const { blocks, clusters } = layout(same(2), [540, 550, 1430])
  expect(places([...blocks, ...clusters])).toEqual(['0+35', '35+35', '72+28', '0+100'])
  expect(clusters).toMatchObject([{ todos: { length: 2 } }, { startMin: 1410, endMin: 1440 }])
})

function monthCells(events: CalendarEvent[], capacity: number): string[] | undefined {
  // The day indexes are inclusive, hence the minus one. A cell of another kind would be named
  // `false` and fail the comparison.
  return layoutMonth(WEEK, events, new Map(), capacity)[0]?.cells.map((cell) => {
    const name = cell.kind === 'event' ? cell.event.id : cell.kind === 'more' && `+${cell.count}`
    return `${name} line ${cell.line} days ${cell.startIndex}-${cell.startIndex + cell.span - 1}`
  })
}

test('a month week puts long events first, and its last line shows one more event or the count of the rest', () => {
  const events = [
    event('late', timed(MONDAY, 15, 16)),
    event('early', timed(MONDAY, 9, 10)),
    event('trip', allDay('2024-05-04', 5)),
  ]
  expect(monthCells(events, 3)).toEqual(['trip line 0 days 0-2', 'early line 1 days 0-0', 'late line 2 days 0-0'])
  expect(monthCells([...events, event('fair', allDay(MONDAY, 2))], 1)).toEqual([
    'trip line 0 days 0-2',
    '+3 line 1 days 0-0',
    '+1 line 1 days 1-1',
  ])
  expect([monthLineCapacity(600, 6), monthLineCapacity(200, 6)]).toEqual([3, 1])
})

test('an all-day event marks its days up to its exclusive end', () => {
  const sources = { events: [event('e', allDay(MONDAY, 2))], noteDays: new Set([MONDAY]), todoDays: new Set([null]) }
  expect([...computeDayMarkers(WEEK, sources)]).toEqual([
    [MONDAY, ['event', 'note']],
    [WEEK[1], ['event']],
  ])
})
