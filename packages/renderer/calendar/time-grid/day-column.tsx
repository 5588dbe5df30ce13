import { memo, useMemo } from 'react'
import { calendarMore } from '#renderer/messages/calendar'
import { fullDate } from '#renderer/messages/date-texts'
import { useLocale } from '#renderer/messages/locale'
import { todoCount, todosAllCompleted } from '#renderer/messages/todos'
import { Skeleton } from '#renderer/ui/skeleton'
import { weekdayOf } from '#shared/calendar-domain/day'
import { colorStyle, flag } from '../event-look'
import { DayListPopover } from '../grid/day-list-popover'
import type { CalendarAccount } from '../model/calendar-account'
import { resolveEventWritability } from '../model/writability'
import { dayTimeText } from '../time-texts'
import type { TodoTarget } from '../todos/grouped-todos'
import { TodoBox, TodoChip } from '../todos/todo-chip'
import {
  layoutDayColumn,
  type Placement,
  type TimedBlock,
  type TimedOverflow,
  type TodoCluster,
} from './day-column-layout'
import { useCurrentMinute } from './minute-clock'
import { intervalStyle, minutePercent, placementStyle, TimedEventBlock } from './timed-blocks'

/**
 * One shared array, because a default written inline would be new on each render and would make
 * the layout memo below run again.
 */
const NO_TODOS: readonly TodoTarget[] = []
const TODO_CHIP_PX = 34
/** Overlapping events get about this much each. Those that find no room go behind a marker. */
const EVENT_PX = 36
/**
 * However wide the day is, overlaps are laid out in no more columns than this.
 */
const MAX_COLUMNS = 8

interface DayColumnProps {
  day: string
  today: string
  /** The only column of the day view. */
  isAlone: boolean
  widthPx: number
  blocks: readonly TimedBlock[]
  todos?: readonly TodoTarget[]
  accounts: readonly CalendarAccount[]
  showSkeleton: boolean
}

export const DayColumn = memo(function DayColumn({
  day,
  today,
  isAlone,
  widthPx,
  blocks,
  todos = NO_TODOS,
  accounts,
  showSkeleton,
}: DayColumnProps) {
  const { locale } = useLocale()
  // Only today's column gets a minute. The snapshot of the other columns stays null, so a tick
  // does not render them again.
  const nowMin = useCurrentMinute(day === today)
  // Between 3 and 8 columns: a day of 140px has room for 3, one of 252px for 7. At 60px the
  // quotient is 1 but 3 are used, and at 400px it is 11 but 8 are used.
  const maxColumns = Math.min(MAX_COLUMNS, Math.max(3, Math.floor(widthPx / EVENT_PX)))
  const layout = useMemo(() => layoutDayColumn(blocks, todos, maxColumns), [blocks, todos, maxColumns])
  // An item that ends in the current minute already counts as past. On later days nowMin is null
  // and the day comparison fails, so nothing there is past.
  const isPast = (endMin: number) => day < today || (nowMin !== null && endMin <= nowMin)

  // The skeleton's place depends on the weekday, so that neighbouring columns do not all show it
  // at the same height: a remainder of 1 gives 660 to 750, which is 11:00 to 12:30.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a column of events, not a set of fields
    <div
      role="group"
      aria-label={fullDate(day, locale)}
      tabIndex={-1}
      data-day={day}
      data-today={flag(day === today && !isAlone)}
      className="cal-day cal-hours"
    >
      {showSkeleton && (
        <Skeleton
          className="pointer-events-none absolute inset-x-0.5 opacity-60"
          style={intervalStyle({
            startMin: 540 + (weekdayOf(day) % 3) * 120,
            endMin: 630 + (weekdayOf(day) % 3) * 120,
          })}
        />
      )}
      {layout.blocks.map((block) => (
        <TimedEventBlock
          key={block.eventId}
          block={block}
          isPast={isPast(block.endMin)}
          columnPx={widthPx}
          isWritable={resolveEventWritability(block.event, accounts).writable}
        />
      ))}
      {layout.overflows.map((overflow) => (
        <OverflowMarker key={overflow.id} day={day} overflow={overflow} isPast={isPast(overflow.endMin)} />
      ))}
      {layout.clusters.map((cluster) => (
        <TodoSlot key={cluster.todos[0].todo.todoId} day={day} cluster={cluster} />
      ))}
      {nowMin !== null && (
        <div
          data-now-line=""
          style={{ top: minutePercent(nowMin) }}
          className="pointer-events-none absolute inset-x-0 z-9 -mt-px h-0.5 bg-event-red before:absolute before:-top-0.75 before:-left-1 before:size-2 before:rounded-full before:bg-inherit"
        />
      )}
    </div>
  )
})

/**
 * The visible text is only a plus sign and a number, so the trigger's label spells the count out.
 * The popover lists overflow.blocks, which is read when getEvents is called.
 */
function OverflowMarker({ day, overflow, isPast }: { day: string; overflow: TimedOverflow; isPast: boolean }) {
  return (
    <DayListPopover
      side="right"
      heading={dayTimeText(day, overflow.startMin)}
      getEvents={() => overflow.blocks.map(({ event }) => event)}
      trigger={{
        'aria-label': calendarMore({ count: overflow.hiddenCount }),
        'data-tip': overflow.previewTitle || undefined,
        'data-past': flag(isPast),
        className:
          'cal-color cal-item absolute text-2xs font-semibold tabular-nums ring-1 ring-background flex justify-center items-start',
        style: { ...colorStyle({ color: 'gray' }), ...intervalStyle(overflow), ...placementStyle(overflow) },
      }}
    >
      <span className="sticky top-0 pt-0.5">+{overflow.hiddenCount}</span>
    </DayListPopover>
  )
}

function TodoSlot({ day, cluster }: { day: string; cluster: TodoCluster & Placement }) {
  const { todos, startMin } = cluster
  // Keeps a late chip inside the column. In a column 1440px high, 23:50 would put the top at
  // 1431px, but 100% - 34px is 1406px, and the smaller value wins.
  const top = `min(${minutePercent(startMin)} + 1px, 100% - ${TODO_CHIP_PX}px)`
  const style = { position: 'absolute', top, height: TODO_CHIP_PX, ...placementStyle(cluster) } as const
  if (todos.length === 1) return <TodoChip target={todos[0]} shape="block" style={style} />

  const isCompleted = todos.every(({ todo }) => todo.isCompleted)
  return (
    <DayListPopover
      side="right"
      heading={dayTimeText(day, startMin)}
      todos={todos}
      trigger={{
        'aria-description': isCompleted ? todosAllCompleted() : undefined,
        'data-todo-id': todos[0].todo.todoId,
        'data-completed': flag(isCompleted),
        className: 'cal-item cal-todo gap-1.5 px-2',
        style,
      }}
    >
      <TodoBox checked={isCompleted} />
      <span className="truncate">{todoCount({ count: todos.length })}</span>
    </DayListPopover>
  )
}
