/*
 * Draws one task of the schedule list as a card, and the grey placeholder that stands in while the
 * list loads. The rule of the task is parsed into a cycle, a time and a zone, and its state then
 * decides the icon, the muting of the text and whether the last line names the next run or the
 * state. A click anywhere on the card selects the task, because the title button stretches an
 * invisible layer over the whole article. The menu is positioned relative so that it stays above
 * that layer and keeps its own clicks.
 */
import { memo } from 'react'
import { MaterialSymbolIconPause } from '#renderer/icons/audio-icons'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { InterfaceIconClock, InterfaceIconRepeat } from '#renderer/icons/workspace-icons'
import { otherZoneName } from '#renderer/messages/date-texts'
import { useLocale } from '#renderer/messages/locale'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Skeleton } from '#renderer/ui/skeleton'
import type { ScheduledTask } from '#shared/backend-api/agent-schedules'
import { describeNextRun, describeRunDay, describeSchedule } from './describe-schedule'
import { readScheduleEvent } from './schedule-event'
import { TASK_STATE_NAMES, taskStateOf } from './schedule-filters'
import { readPickers } from './schedule-pickers'
import { toScheduleDate } from './schedule-rrule'
import type { ScheduledTaskActions } from './scheduled-task-actions'
import { ScheduledTaskActionsMenu } from './scheduled-task-actions-menu'

/**
 * Shared with the skeleton, so that both have the same columns and padding. The middle column is
 * minmax(0,1fr), since without the zero minimum a long title would widen the card instead of being
 * truncated.
 */
const CARD = 'grid grid-cols-[2rem_minmax(0,1fr)_1.5rem] gap-x-3 rounded-lg bg-card py-3.5 ps-3.5 pe-3 shadow-card'

interface ScheduledTaskCardProps {
  readonly task: ScheduledTask
  /**
   * Milliseconds since the epoch. A new value renders the card again despite the memo, so it
   * should change rarely.
   */
  readonly now: number
  readonly selected: boolean
  readonly actions: ScheduledTaskActions
  onSelect(task: ScheduledTask): void
}

/** Memoized, since a list can hold a thousand. */
export const ScheduledTaskCard = memo(function ScheduledTaskCard(props: ScheduledTaskCardProps) {
  const { task, now, selected, actions, onSelect } = props
  const { locale } = useLocale()
  const today = toScheduleDate(new Date(now))
  const { cycle, time } = readPickers(task.rule, today)
  const state = taskStateOf(task)
  // Covers both paused and finished tasks.
  const isResting = state !== 'active'
  const nextRun = describeNextRun(task, (atMs) => describeRunDay(atMs, now))
  const zone = otherZoneName(readScheduleEvent(task.rule).timeZone, now, locale)
  // The state is the key into this object: a paused task gets the pause icon whatever its cycle
  // is, while an active one gets the clock if it runs once and the repeat icon otherwise.
  const Icon = { active: cycle.freq === 'ONCE' ? InterfaceIconClock : InterfaceIconRepeat, ...RESTING_ICONS }[state]

  return (
    <article
      aria-label={task.title}
      aria-current={selected || undefined}
      className={joinClassNames(
        CARD,
        'relative [contain-intrinsic-height:auto_100px] [content-visibility:auto] transition-[box-shadow,translate] duration-panel hover:shadow-card-hover motion-safe:hover:-translate-y-px',
        'aria-[current=true]:outline-[1.5px] aria-[current=true]:outline-primary',
      )}
    >
      <span
        aria-hidden="true"
        className="grid size-8 place-items-center rounded-md bg-foreground/6 text-muted-foreground [&_svg]:size-4"
      >
        <Icon />
      </span>
      <div className="min-w-0 text-xs">
        <h2 className={joinClassNames('truncate text-sm font-semibold', isResting && 'text-muted-foreground')}>
          <button
            type="button"
            title={task.title}
            className="max-w-full truncate align-bottom outline-ring after:absolute after:inset-0 after:rounded-lg after:outline-ring focus-visible:outline-none focus-visible:after:outline-2"
            onClick={() => onSelect(task)}
          >
            {task.title}
          </button>
        </h2>
        <p className="truncate text-muted-foreground">{task.prompt}</p>
        <p className="-me-9 mt-2 flex flex-wrap justify-between gap-x-4 text-subtle-foreground tabular-nums">
          <span className={isResting ? 'text-muted-foreground' : 'text-foreground'}>
            {describeSchedule(cycle, time, today)}
            {zone && ` · ${zone}`}
          </span>
          <span>{isResting ? TASK_STATE_NAMES[state]() : nextRun}</span>
        </p>
      </div>
      <ScheduledTaskActionsMenu task={task} actions={actions} className="relative" />
    </article>
  )
})

/**
 * Declared below the card but read while it renders, by which time the module has been evaluated.
 * A further resting state would need an icon here.
 */
const RESTING_ICONS = { paused: MaterialSymbolIconPause, finished: ControlIconCheck }

export function ScheduledTaskCardSkeleton() {
  return (
    <div aria-hidden="true" className={CARD}>
      <Skeleton className="size-8 rounded-md" />
      <div className="flex flex-col gap-2 pt-0.5">
        <Skeleton className="h-3.5 w-2/5" />
        <Skeleton className="h-3 w-4/5" />
        <Skeleton className="mt-1.5 h-3 w-1/3" />
      </div>
    </div>
  )
}
