import { type ComponentProps, createContext, memo, use, useMemo, useState } from 'react'
import type { DayButton } from 'react-day-picker'
import { firstDayOfWeek } from '#renderer/messages/date-texts'
import { useLocale } from '#renderer/messages/locale'
import { Calendar } from '#renderer/ui/calendar'
import { CalendarDayButton } from '#renderer/ui/calendar-day-button'
import { listDays, localDayOf, localInstant, startOfMonth } from '#shared/calendar-domain/day'
import { computeDayMarkers, type DayMarker } from '../data/day-markers'
import { useCalendarEvents } from '../data/use-calendar-events'
import { viewRange } from '../model/calendar-view'
import { type GroupedTodos, listTodos } from '../todos/grouped-todos'
import { useCalendarSession } from './calendar-session'

// The shapes differ, too, for those who cannot tell the colors apart.
const MARKER_LOOKS: Record<DayMarker, string> = {
  event: 'size-[3px] rounded-full bg-event-sky',
  todo: 'size-[3px] bg-warning-mark',
  note: 'h-0.5 w-1.25 rounded-full bg-subtle-foreground',
}

const MarkersContext = createContext<ReadonlyMap<string, readonly DayMarker[]>>(new Map())

function MarkedDayButton({ children, ...props }: ComponentProps<typeof DayButton>) {
  const markers = use(MarkersContext).get(localDayOf(props.day.date))
  return (
    <CalendarDayButton {...props} data-markers={markers?.join(' ')} className="group relative pb-0.5">
      {children}
      <span className="absolute inset-x-0 bottom-0.5 flex h-1 items-center justify-center gap-0.5">
        {markers?.map((marker) => (
          <span key={marker} className={`${MARKER_LOOKS[marker]} group-data-[selected-single=true]:bg-current`} />
        ))}
      </span>
    </CalendarDayButton>
  )
}

const COMPONENTS = { DayButton: MarkedDayButton }

interface SmallMonthProps {
  anchor: string
  today: string
  todos: GroupedTodos | undefined
  onSelect: (day: string) => void
}

/** It can be paged by itself, and returns to the calendar's month when that moves. */
export const SmallMonth = memo(function SmallMonth({ anchor, today, todos, onSelect }: SmallMonthProps) {
  const [paged, setPaged] = useState<{ from: string; month: string } | null>(null)
  if (paged !== null && paged.from !== anchor) setPaged(null)
  const month = paged?.month ?? startOfMonth(anchor)
  return (
    <MarkersContext value={useDayMarkers(month, todos)}>
      <Calendar
        mode="single"
        required
        showOutsideDays
        className="shrink-0 self-center px-2 pt-2 pb-3"
        components={COMPONENTS}
        today={new Date(localInstant(today))}
        month={new Date(localInstant(month))}
        onMonthChange={(date) => setPaged({ from: anchor, month: localDayOf(date) })}
        selected={new Date(localInstant(anchor))}
        onSelect={(date: Date) => onSelect(localDayOf(date))}
      />
    </MarkersContext>
  )
})

function useDayMarkers(month: string, todos: GroupedTodos | undefined) {
  const { locale } = useLocale()
  const range = useMemo(() => viewRange('month', month, firstDayOfWeek(locale)), [month, locale])
  const { events, notesByDay } = useCalendarEvents(range, useCalendarSession().token, { settlesWrites: false })
  return useMemo(() => {
    const noteDays = new Set([...notesByDay].flatMap(([day, notes]) => (notes.length > 0 ? day : [])))
    const todoDays = new Set(todos && listTodos(todos).map(({ todo }) => (todo.isCompleted ? null : todo.day)))
    return computeDayMarkers(listDays(range), { events, noteDays, todoDays })
  }, [range, events, notesByDay, todos])
}
