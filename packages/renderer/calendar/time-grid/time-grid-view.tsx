/*
 * Puts the day and week views together: header, all-day row, and a scrolling area with the hour
 * gutter, the day columns and the preview of a drag or draft. Events are sorted into buckets by
 * day once, and each column gets its own bucket. The columns wait until their container has been
 * measured, since their layout depends on the width. Two layout effects move the scroll position,
 * first to a starting time and later to whatever was saved. Pointer handling finds days by
 * position, so the order of the days must match the order of the columns.
 */
import { memo, type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { DAY_MINUTES, localMinuteOf } from '#shared/calendar-domain/day'
import type { CalendarEvents } from '../data/use-calendar-events'
import { partAt } from '../drag/use-grid-press'
import { useTimeGridGesture } from '../drag/use-time-grid-gesture'
import type { FormTime } from '../editor/editor-form'
import { findWritableEvent, type GridProps } from '../grid/grid-props'
import { useMeasured } from '../grid/use-measured'
import { minuteText, shortMinuteText } from '../time-texts'
import { AllDayRow } from './all-day-row'
import { DayColumn } from './day-column'
import { buildTimedDayBuckets } from './day-column-layout'
import { useCurrentMinute } from './minute-clock'
import { TimeGridWeekHeader } from './time-grid-header'
import { minutePercent, TimedPreview } from './timed-blocks'

/**
 * The labels run from 60 to 1380. Midnight gets none, as it would be cut in half at the top and
 * bottom edges.
 */
const HOUR_STARTS = Array.from({ length: 23 }, (_, index) => (index + 1) * 60)
/** The columns follow the window's width in steps, so that a resize does not re-render every event on each frame. */
const WIDTH_STEP_PX = 28
/**
 * How much of the grid stays visible above the current or saved time, so that it is not stuck to
 * the upper edge.
 */
const LEAD_MIN = 120
const MORNING_MIN = 480
/** An hour label this close to the current time would lie under its chip. */
const LABEL_CLEARANCE_MIN = 16

interface TimeGridViewProps extends GridProps, Pick<CalendarEvents, 'notesByDay'> {
  /** Of the event or todo that was saved last. The grid moves to it once. */
  savedTime?: FormTime | undefined
}

/** The day view and the week view. */
export const TimeGridView = memo(function TimeGridView(props: TimeGridViewProps) {
  const { days, today, events, accounts, todosByDay, notesByDay, isPending, savedTime } = props
  const viewRef = useRef<HTMLDivElement>(null)
  const scrollRef = useRef<HTMLDivElement>(null)
  const columnsRef = useRef<HTMLDivElement>(null)
  const buckets = useMemo(() => buildTimedDayBuckets(events, days), [events, days])
  // Read once, when the view mounts, so passing time does not scroll the grid. At 10:00 it gives
  // 480. At 01:00 it gives -60, which the effect below raises to 0.
  const [firstMinute] = useState(() => (days.includes(today) ? localMinuteOf(Date.now()) - LEAD_MIN : MORNING_MIN))
  // A container of 1000px counts as 980px, and stays so until it reaches 1008px. The value is null
  // before the first measurement.
  const widthPx = useMeasured(columnsRef, ({ width }) => Math.floor(width / WIDTH_STEP_PX) * WIDTH_STEP_PX)
  // The gutter's texts read the current locale by themselves instead of taking it as a prop, so
  // this call is what renders them again after a change of language.
  useLocale()
  useTimeGridGesture({ days, viewRef, scrollRef, columnsRef, findWritableEvent: (id) => findWritableEvent(props, id) })

  // Runs before the browser paints, so the grid is not seen jumping. A scroller that has already
  // left the top is not touched.
  useLayoutEffect(() => {
    const scroller = scrollRef.current
    if (scroller?.scrollTop === 0) scroller.scrollTop = Math.max(0, (firstMinute / DAY_MINUTES) * scroller.scrollHeight)
  }, [firstMinute])

  // Starts with the time known at mount, so that a save from before this view opened does not move
  // it.
  const shownTime = useRef(savedTime)
  useLayoutEffect(() => {
    const scroller = scrollRef.current
    // A grid that opens later begins where the others do.
    if (scroller === null || savedTime === undefined || savedTime.allDay || savedTime === shownTime.current) return
    // Times are compared by identity. Saving the same time again in a new object is a new request
    // to show it.
    shownTime.current = savedTime
    const { scrollTop, clientHeight, scrollHeight } = scroller
    const top = (savedTime.startMin / DAY_MINUTES) * scrollHeight
    // Only the start has to be in view. With a scroll height of 1440, a view from 200 to 800 and a
    // start at 900, the grid scrolls to 780. A start already in view leaves the grid where it is.
    const isShown = top >= scrollTop && top < scrollTop + clientHeight
    if (!isShown) scroller.scrollTop = top - (LEAD_MIN / DAY_MINUTES) * scrollHeight
  }, [savedTime])

  // Serves both entering and leaving. A pointerleave fails the type check, so hovered stays
  // undefined and the marks on the days are removed.
  function highlightDay({ currentTarget, target, clientX, pointerType, type }: PointerEvent): void {
    const columns = columnsRef.current?.getBoundingClientRect()
    const isOverDays =
      type === 'pointerover' && target instanceof Element && target.closest('[data-day], [data-allday-row]')
    const isShown = columns && isOverDays && pointerType !== 'touch' && days.length > 1
    // The day comes from the horizontal position, not from the element under the pointer. An event
    // that spans several days in the all-day row still marks the one day below the pointer.
    const hovered = isShown ? days[partAt(clientX, columns.left, columns.width, days.length)] : undefined
    for (const cell of currentTarget.querySelectorAll<HTMLElement>('.cal-day')) {
      // The attribute is set on the elements directly, so moving the pointer renders no component.
      // Timed columns and all-day cells keep their day under different data names.
      cell.toggleAttribute('data-hovered', (cell.dataset.day ?? cell.dataset.alldayDay) === hovered)
    }
  }

  return (
    <div
      ref={viewRef}
      className="flex min-h-0 flex-1 flex-col"
      onPointerOver={highlightDay}
      onPointerLeave={highlightDay}
    >
      <TimeGridWeekHeader days={days} today={today} notesByDay={notesByDay} />
      <AllDayRow days={days} today={today} events={events} />
      <div ref={scrollRef} className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto [scrollbar-gutter:stable]">
        <div className="-mt-px flex h-[calc(24*var(--cal-hour))]">
          <TimeGutter showNowChip={days.includes(today)} />
          <div ref={columnsRef} className="relative isolate grid min-w-0 flex-1 auto-cols-fr grid-flow-col">
            {widthPx !== null &&
              days.map((day) => (
                <DayColumn
                  key={day}
                  {...{ day, today, accounts }}
                  isAlone={days.length === 1}
                  widthPx={widthPx / days.length}
                  blocks={buckets.get(day) ?? []}
                  todos={todosByDay.get(day)}
                  showSkeleton={isPending && buckets.get(day)?.length === 0}
                />
              ))}
            <TimedPreview days={days} />
          </div>
        </div>
      </div>
    </div>
  )
})

/**
 * Without a chip nowMin is null and all labels stay. At 09:10 the label for 09:00 is 10 minutes
 * away and is dropped, while 10:00 stays. The clamp keeps the centre of the chip 8px from either
 * end, so it is not cut off around midnight.
 */
function TimeGutter({ showNowChip }: { showNowChip: boolean }) {
  const nowMin = useCurrentMinute(showNowChip)
  const label = 'absolute -translate-y-1/2 text-2xs whitespace-nowrap tabular-nums'
  return (
    <div aria-hidden="true" className="relative w-(--cal-gutter) shrink-0">
      {HOUR_STARTS.filter((minute) => nowMin === null || Math.abs(minute - nowMin) > LABEL_CLEARANCE_MIN).map(
        (minute) => (
          <span key={minute} style={{ top: minutePercent(minute) }} className={`${label} end-2 text-subtle-foreground`}>
            {shortMinuteText(minute)}
          </span>
        ),
      )}
      {nowMin !== null && (
        <span
          style={{ top: `clamp(8px, ${minutePercent(nowMin)}, 100% - 8px)` }}
          className={`${label} end-1.5 rounded-xs bg-today px-1 font-semibold text-white`}
        >
          {minuteText(nowMin)}
        </span>
      )}
    </div>
  )
}
