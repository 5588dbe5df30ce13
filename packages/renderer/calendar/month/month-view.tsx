import { memo, useMemo, useRef } from 'react'
import { calendarMore } from '#renderer/messages/calendar'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dayLabel, fullDate, monthDay, weekdayShort } from '#renderer/messages/date-texts'
import { useLocale } from '#renderer/messages/locale'
import { dayParts } from '#shared/calendar-domain/day'
import { useGridPreview } from '../drag/drag-visuals'
import { useMonthGesture } from '../drag/use-month-gesture'
import { flag } from '../event-look'
import { DayListPopover } from '../grid/day-list-popover'
import { EventLine, PreviewLine } from '../grid/event-button'
import { findWritableEvent, type GridProps } from '../grid/grid-props'
import { useMeasured } from '../grid/use-measured'
import { clipToDays, coversDay, orderEventsForDays, scheduleDayRange } from '../model/day-placement'
import { clientTargetId } from '../model/event-identity'
import { TodoChip } from '../todos/todo-chip'
import {
  DAY_LABEL_PX,
  LINE_PX,
  layoutMonth,
  MIN_WEEK_PX,
  type MonthCell,
  type MonthWeek,
  monthLineCapacity,
} from './month-layout'

/** In narrower days, the titles get all the room. */
const TIMES_MIN_DAY_PX = 118
/** The first row of a week holds the day labels. */
const FIRST_LINE_ROW = 2

export const MonthView = memo(function MonthView(props: GridProps & { anchor: string }) {
  const { days, events, todosByDay, isPending } = props
  const { locale } = useLocale()
  const gridRef = useRef<HTMLDivElement>(null)
  const measured = useMeasured(gridRef, ({ height }) => monthLineCapacity(height, days.length / 7))
  const showsTimes = useMeasured(gridRef, ({ width }) => width / 7 >= TIMES_MIN_DAY_PX) ?? false
  const capacity = measured ?? 1
  const weeks = useMemo(
    () => (measured === null ? [] : layoutMonth(days, events, todosByDay, measured)),
    [days, events, todosByDay, measured],
  )
  const gridTemplateRows = `${DAY_LABEL_PX}px repeat(${Math.max(2, capacity)}, ${LINE_PX}px) 1fr`
  useMonthGesture({ days, gridRef, findWritableEvent: (id) => findWritableEvent(props, id) })

  return (
    <>
      <div
        aria-hidden="true"
        className="grid h-7 shrink-0 grid-cols-7 text-center text-2xs/7 tracking-wider text-subtle-foreground uppercase"
      >
        {days.slice(0, 7).map((day) => (
          <span key={day}>{weekdayShort(day, locale)}</span>
        ))}
      </div>
      <div className="flex min-h-0 flex-1 flex-col overflow-x-hidden overflow-y-auto">
        <div
          ref={gridRef}
          aria-busy={isPending}
          style={{ minHeight: (days.length / 7) * MIN_WEEK_PX }}
          className="flex flex-1 flex-col"
        >
          {weeks.map((week) => (
            <div
              key={week.days[0]}
              style={{ gridTemplateRows }}
              className="grid min-h-0 flex-1 grid-cols-7 overflow-clip border-t border-border"
            >
              {week.days.map((day, column) => (
                <MonthDay
                  key={day}
                  day={day}
                  column={column}
                  isToday={day === props.today}
                  isOffRange={day.slice(0, 7) !== props.anchor.slice(0, 7)}
                />
              ))}
              {week.cells.map((cell) => (
                <MonthItem key={cellKey(cell)} cell={cell} week={week} grid={props} showsTime={showsTimes} />
              ))}
              <MonthPreview week={week} lineCount={Math.max(2, capacity)} />
            </div>
          ))}
        </div>
      </div>
    </>
  )
})

function cellKey(cell: MonthCell): string {
  if (cell.kind === 'more') return `more-${cell.startIndex}`
  return cell.kind === 'event' ? clientTargetId(cell.event) : cell.target.todo.todoId
}

function MonthDay({
  day,
  column,
  isToday,
  isOffRange,
}: {
  day: string
  column: number
  isToday: boolean
  isOffRange: boolean
}) {
  const locale = getCurrentLocale()
  const { dayOfMonth } = dayParts(day)
  const plain = isOffRange ? 'text-subtle-foreground' : ''
  return (
    <div
      data-month-day={day}
      aria-haspopup="dialog"
      data-today={flag(isToday)}
      style={{ gridColumn: column + 1 }}
      className="cal-day row-span-full flex items-start justify-end p-1 first:border-l-0"
    >
      <span
        aria-hidden="true"
        className={`min-w-5.5 rounded-full px-1.5 text-center text-xs/5 tabular-nums ${isToday ? 'bg-today font-semibold text-white' : plain}`}
      >
        {dayOfMonth === 1 ? monthDay(day, locale) : dayOfMonth}
      </span>
      <span className="sr-only">{fullDate(day, locale)}</span>
    </div>
  )
}

function MonthItem({
  cell,
  week,
  grid,
  showsTime,
}: {
  cell: MonthCell
  week: MonthWeek
  grid: GridProps
  showsTime: boolean
}) {
  const day = week.days[cell.startIndex] ?? ''
  const style = { gridRow: cell.line + FIRST_LINE_ROW, gridColumn: cell.startIndex + 1 }
  if (cell.kind === 'todo') return <TodoChip target={cell.target} shape="line" style={style} />
  if (cell.kind === 'event') {
    const isPast = scheduleDayRange(cell.event.schedule).to <= grid.today
    return <EventLine event={cell.event} place={cell} gridRow={style.gridRow} isPast={isPast} showsTime={showsTime} />
  }
  return (
    <DayListPopover
      heading={dayLabel(day, getCurrentLocale())}
      getEvents={() =>
        orderEventsForDays(grid.events.filter((event) => coversDay(event, day))).map(({ event }) => event)
      }
      todos={grid.todosByDay.get(day)}
      trigger={{
        'data-month-more': day,
        'aria-description': fullDate(day, getCurrentLocale()),
        style,
        className:
          'cal-item cal-line bg-transparent ps-4.25 max-sm:ps-1 font-semibold text-muted-foreground hover:bg-foreground/6',
      }}
    >
      <span className="truncate">{calendarMore({ count: cell.count })}</span>
    </DayListPopover>
  )
}

/** The ghost of a drag lies under the day labels. A draft takes the first free line, or covers the last one. */
function MonthPreview({ week, lineCount }: { week: MonthWeek; lineCount: number }) {
  const preview = useGridPreview()
  const place = preview && clipToDays(scheduleDayRange(preview.schedule), week.days)
  if (preview === null || place === null) return null
  const beside = week.cells.filter(
    ({ startIndex, span }) => startIndex < place.startIndex + place.span && place.startIndex < startIndex + span,
  )
  const freeLine = Math.min(lineCount - 1, Math.max(0, ...beside.map(({ line }) => line + 1)))
  return <PreviewLine preview={preview} place={place} gridRow={(preview.isDraft ? freeLine : 0) + FIRST_LINE_ROW} />
}
