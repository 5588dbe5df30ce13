import { expect, test } from 'vitest'
import { allDay, event, MONDAY, timed } from '../events.fixture'
import type { CalendarEventSchedule } from '../model/calendar-event'
import { edgeScrollSpeed } from './edge-auto-scroll'
import { dragToSchedule, interactionAt } from './grid-interaction'
import { IDLE_GESTURE, type MonthDayGestureEvent, reduceMonthDayGesture } from './month-day-gesture'

const TUESDAY = '2024-05-07'
type Slot = [day: string, hour: number]

test.each<[string, CalendarEventSchedule, 'event' | 'start' | 'end', Slot, Slot, CalendarEventSchedule | null]>([
  [
    'a move snaps to the quarter hour',
    timed(MONDAY, 10, 11),
    'event',
    [MONDAY, 10.4],
    [TUESDAY, 11.95],
    timed(TUESDAY, 11.5, 12.5),
  ],
  [
    'a sideways move keeps an odd time',
    timed(MONDAY, 10.1, 11),
    'event',
    [MONDAY, 10.5],
    [TUESDAY, 10.55],
    timed(TUESDAY, 10.1, 11),
  ],
  [
    'the second day of an event moves all of it',
    timed(MONDAY, 22, 26),
    'event',
    [TUESDAY, 1.5],
    [TUESDAY, 0.5],
    timed(MONDAY, 21, 25),
  ],
  [
    'an end stops short of the start',
    timed(MONDAY, 10, 11),
    'end',
    [MONDAY, 11],
    [MONDAY, 8],
    timed(MONDAY, 10, 10.25),
  ],
  ['a start moves alone', timed(MONDAY, 10, 11), 'start', [MONDAY, 10], [TUESDAY, 9], timed(MONDAY, 9, 11)],
  ['an edge that came back changes nothing', timed(MONDAY, 10, 11), 'end', [MONDAY, 11], [MONDAY, 11.05], null],
  ['an all-day event keeps its length', allDay(MONDAY, 3), 'event', [MONDAY, 0], [TUESDAY, 5], allDay(TUESDAY, 3)],
])('%s', (_, schedule, kind, from, to, expected) => {
  const slot = ([day, hour]: Slot) => ({ day, minute: hour * 60 })
  const drag = interactionAt({ kind, at: slot(from), event: event('e', schedule) }, slot(to))
  expect('event' in drag && dragToSchedule(drag)).toEqual(expected)
})

test('an event keeps some length', () => {
  const edge = { phase: 'resizing', edge: 'start', day: MONDAY, originBoundaryMin: 600 } as const
  const dragged = { ...edge, event: event('e', timed(MONDAY, 10, 11)) }
  expect(dragToSchedule({ ...dragged, boundaryMin: 645 })).toEqual(timed(MONDAY, 10.75, 11))
  expect(dragToSchedule({ ...dragged, boundaryMin: 660 })).toBeNull()
})

test.each([
  ['faster toward an edge, and at top speed beyond it', [200, -150], -14],
  ['near the top', [200, 18], -7],
  ['not in the middle', [200, 200], 0],
  ['near the bottom', [200, 382], 7],
  ['not for a sideways drag that began near the top', [20, 26, 15], 0],
  ['but when that drag goes on upwards', [20, -1], -4],
])('the grid scrolls %s', (_, [press = 0, ...path], speed) => {
  const reach = { top: press, bottom: 400 - press }
  for (const y of path) Object.assign(reach, { top: Math.max(reach.top, y), bottom: Math.max(reach.bottom, 400 - y) })
  const y = path.at(-1) ?? 0
  expect(edgeScrollSpeed(y, 400 - y, reach)).toBe(speed)
})

const down = (fields: object): MonthDayGestureEvent => ({
  type: 'POINTER_DOWN',
  kind: 'move',
  day: MONDAY,
  x: 0,
  y: 0,
  ...fields,
})
const move = (x: number): MonthDayGestureEvent => ({ type: 'POINTER_MOVE', day: TUESDAY, x, y: 0 })
const up: MonthDayGestureEvent = { type: 'POINTER_UP' }

test.each([
  [
    'empty space drafts on the pressed day',
    [down({ kind: 'create' }), move(200), up, up],
    { phase: 'draft', day: MONDAY },
  ],
  ['a small travel is still a click', [down({ eventId: 'e' }), move(3)], { phase: 'pending' }],
  ['an event moves', [down({ eventId: 'e' }), move(4)], { phase: 'movingDays', originDay: MONDAY, day: TUESDAY }],
  ['a read-only event does not', [down({ eventId: 'e', readOnly: true }), move(200)], { phase: 'idle' }],
])('in the month, %s', (_, events, expected) => {
  expect(events.reduce(reduceMonthDayGesture, IDLE_GESTURE)).toMatchObject(expected)
})
