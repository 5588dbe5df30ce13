import type { RefObject } from 'react'
import type { CalendarEvent } from '../model/calendar-event'
import { useCalendarSession } from '../page/calendar-session'
import { endDragAfter } from './drag-visuals'
import { IDLE_GESTURE, type MonthDayGestureEvent, reduceMonthDayGesture } from './month-day-gesture'
import { type PointerPoint, swallowNextClick, trackPointer } from './track-pointer'
import { isOver, partAt, useGridPress } from './use-grid-press'

interface MonthGestureOptions {
  readonly days: readonly string[]
  readonly gridRef: RefObject<HTMLElement | null>
  findWritableEvent(eventId: string): CalendarEvent | undefined
}

/** A press on a day starts an event there; an event can be dragged to another day. */
export function useMonthGesture({ days, gridRef, findWritableEvent }: MonthGestureOptions): void {
  const session = useCalendarSession()

  useGridPress((down, target) => {
    const grid = gridRef.current
    const eventId = target.closest<HTMLElement>('[data-event-id]')?.dataset.eventId
    if (!grid?.contains(target) || (eventId === undefined && target.closest('[data-month-day]') === null))
      return undefined
    const event = eventId === undefined ? undefined : findWritableEvent(eventId)
    let state = IDLE_GESTURE

    const locate = ({ x, y }: PointerPoint) => {
      const { left, top, width, height } = grid.getBoundingClientRect()
      return { x, y, day: days[partAt(y, top, height, days.length / 7) * 7 + partAt(x, left, width, 7)] ?? '' }
    }

    function dispatch(gestureEvent: MonthDayGestureEvent): void {
      const last = state
      state = reduceMonthDayGesture(state, gestureEvent)
      if (state !== last && state.phase === 'movingDays' && event)
        session.drag.set({ interaction: { ...state, event } })
      if (state.phase === 'draft') session.openNewEvent({ day: state.day })
    }

    const kind = eventId === undefined ? 'create' : 'move'
    const pressed = { x: down.clientX, y: down.clientY }
    dispatch({ type: 'POINTER_DOWN', kind, eventId, readOnly: !event, ...locate(pressed) })
    return trackPointer(down, {
      onMove: (point) => dispatch({ type: 'POINTER_MOVE', ...locate(isOver(grid, point) ? point : pressed) }),
      onRelease() {
        if (state.phase === 'movingDays' && event) {
          swallowNextClick()
          void endDragAfter(session, session.events.drop({ ...state, event }))
        }
        dispatch({ type: 'POINTER_UP' })
      },
      onCancel: () => session.drag.set(null),
    })
  })
}
