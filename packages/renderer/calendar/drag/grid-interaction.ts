import {
  DAY_MINUTES,
  daysBetween,
  earlierDay,
  laterDay,
  localDayOf,
  localInstant,
  localMinuteOf,
} from '#shared/calendar-domain/day'
import { moveSpan } from '#shared/calendar-domain/zoned-time'
import { clamp } from '#shared/geometry/clamp'
import { type FormTime, MIN_DURATION_MIN } from '../editor/editor-form'
import type { CalendarEvent, CalendarEventSchedule } from '../model/calendar-event'
import { type DaySegment, splitTimedEventByDay } from '../model/day-placement'
import { shiftScheduleByDays } from '../series/expand-event'

const SNAP_MIN = 15
const CLICK_SNAP_MIN = 30
const DEFAULT_DURATION_MIN = 60

/** Where the pointer is in the time grid. */
export interface GridSlot {
  readonly day: string
  readonly minute: number
}

/** What the pointer went down on. */
export type GridPress =
  | { readonly kind: 'slot' | 'allDaySlot'; readonly at: GridSlot }
  | { readonly kind: 'event' | 'start' | 'end'; readonly at: GridSlot; readonly event: CalendarEvent }
  | { readonly kind: 'todo'; readonly at: GridSlot; readonly todoId: string; readonly timeMin: number }

interface DayMove {
  readonly originDay: string
  readonly day: string
}

export type EventDrag = { readonly event: CalendarEvent } & (
  | ({ readonly phase: 'moving'; readonly originStartMin: number; readonly startMin: number } & DayMove)
  | ({ readonly phase: 'movingAllDay' | 'movingDays' } & DayMove)
  | {
      readonly phase: 'resizing'
      readonly edge: 'start' | 'end'
      readonly day: string
      readonly originBoundaryMin: number
      readonly boundaryMin: number
    }
)

export interface TodoDrag extends DayMove {
  readonly phase: 'movingTodo'
  readonly todoId: string
  readonly originTimeMin: number
  readonly timeMin: number
}

export type GridInteraction = EventDrag | TodoDrag | { readonly phase: 'creating'; readonly time: FormTime }

const floorTo = (minute: number, step: number) => Math.min(DAY_MINUTES - step, Math.floor(minute / step) * step)

/** A time off the quarter hours stays as it is while the pointer only moves sideways. */
function snapMove(origin: number, travelMin: number): number {
  return Math.abs(travelMin) < SNAP_MIN / 2 ? origin : Math.round((origin + travelMin) / SNAP_MIN) * SNAP_MIN
}

/** The time of the event that a press without travel starts. */
export function clickedTime({ day, minute }: GridSlot, allDay: boolean): Pick<FormTime, 'day'> & Partial<FormTime> {
  if (allDay) return { day, allDay }
  const startMin = floorTo(minute, CLICK_SNAP_MIN)
  return { day, startMin, endMin: Math.min(DAY_MINUTES, startMin + DEFAULT_DURATION_MIN) }
}

export function interactionAt(press: GridPress, slot: GridSlot): GridInteraction {
  switch (press.kind) {
    case 'slot':
    case 'allDaySlot':
      return { phase: 'creating', time: sweptTime(press.at, slot, press.kind === 'allDaySlot') }
    case 'todo': {
      const { todoId, at, timeMin: originTimeMin } = press
      const minute = snapMove(originTimeMin, slot.minute - at.minute)
      const timeMin = minute === originTimeMin ? minute : clamp(minute, 0, DAY_MINUTES - SNAP_MIN)
      return { phase: 'movingTodo', todoId, originDay: at.day, day: slot.day, originTimeMin, timeMin }
    }
    default:
      return eventDragAt(press, slot)
  }
}

function sweptTime(from: GridSlot, to: GridSlot, allDay: boolean): FormTime {
  if (allDay) {
    return {
      allDay,
      day: earlierDay(from.day, to.day),
      endDate: laterDay(from.day, to.day),
      startMin: 540,
      endMin: 600,
    }
  }
  const startMin = floorTo(Math.min(from.minute, to.minute), SNAP_MIN)
  const end = Math.round(Math.max(from.minute, to.minute) / SNAP_MIN) * SNAP_MIN
  return { allDay, day: from.day, endDate: from.day, startMin, endMin: Math.max(end, startMin + MIN_DURATION_MIN) }
}

function eventDragAt({ kind, at, event }: Extract<GridPress, { event: CalendarEvent }>, slot: GridSlot): EventDrag {
  const move = { event, originDay: at.day, day: slot.day }
  const piece: DaySegment | undefined =
    event.schedule.kind === 'timed' ? splitTimedEventByDay(event.schedule, [at.day])[0] : undefined
  if (piece === undefined) return { phase: 'movingAllDay', ...move }

  const travelMin = slot.minute - at.minute
  if (kind === 'event') {
    const snapped = snapMove(piece.startMin, travelMin)
    const isFree = piece.continuesBefore || snapped === piece.startMin
    const startMin = isFree ? snapped : clamp(snapped, 0, DAY_MINUTES - SNAP_MIN)
    return { phase: 'moving', ...move, originStartMin: piece.startMin, startMin }
  }
  const originBoundaryMin = kind === 'start' ? piece.startMin : piece.endMin
  const snapped = snapMove(originBoundaryMin, travelMin)
  const boundaryMin =
    kind === 'start'
      ? clamp(snapped, 0, Math.max(piece.startMin, piece.endMin - MIN_DURATION_MIN))
      : clamp(snapped, Math.min(piece.endMin, piece.startMin + MIN_DURATION_MIN), DAY_MINUTES)
  return { phase: 'resizing', event, edge: kind, day: at.day, originBoundaryMin, boundaryMin }
}

/** The event's new schedule, or null when nothing moved. Drags count in the device's days and minutes. */
export function dragToSchedule(drag: EventDrag): CalendarEventSchedule | null {
  const { schedule } = drag.event
  if (drag.phase === 'resizing') {
    if (schedule.kind === 'allDay' || drag.boundaryMin === drag.originBoundaryMin) return null
    const instant = new Date(localInstant(drag.day, drag.boundaryMin)).toISOString()
    const resized = { ...schedule, ...(drag.edge === 'start' ? { startUtc: instant } : { endUtc: instant }) }
    return resized.startUtc < resized.endUtc ? resized : null
  }
  const days = daysBetween(drag.originDay, drag.day)
  const minutes = drag.phase === 'moving' ? drag.startMin - drag.originStartMin : 0
  if (days === 0 && minutes === 0) return null
  if (schedule.kind === 'allDay') return shiftScheduleByDays(schedule, days)

  const shift = days * DAY_MINUTES + minutes
  const { start, end } = moveSpan({ start: Date.parse(schedule.startUtc), end: Date.parse(schedule.endUtc) }, (atMs) =>
    localInstant(localDayOf(atMs), localMinuteOf(atMs) + shift),
  )
  return { ...schedule, startUtc: new Date(start).toISOString(), endUtc: new Date(end).toISOString() }
}
