/*
 * Shows the tasks with their search field and filter tabs, and chooses between cards,
 * placeholders, an error and an empty message. Typed text settles for a moment and goes up through
 * onSearchChange; the parent then passes down new tasks together with the keyword they belong to.
 * Comparing that keyword with the typed text tells whether a search is still under way. The filter
 * stays local and works on the loaded tasks alone, and it is set aside while a keyword applies.
 */
import { motion } from 'motion/react'
import { type ReactNode, useEffect, useState } from 'react'
import { useSettledText } from '#renderer/foundation/browser/use-settled-text'
import { ActionCardIconPlayRing } from '#renderer/icons/action-card-icons'
import { InterfaceIconOffline } from '#renderer/icons/interface-icons'
import { composerLoadMore } from '#renderer/messages/chat-composer'
import * as m from '#renderer/messages/schedules'
import { Button } from '#renderer/ui/button'
import { fadePresence } from '#renderer/ui/motion/presets'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'
import type { ScheduledTask } from '#shared/backend-api/agent-schedules'
import { CatalogueSearchField } from '../catalogue/search-field'
import { ScheduleFilterTabs } from './schedule-filter-tabs'
import { filterTasks, SCHEDULE_FILTERS, type ScheduleFilter } from './schedule-filters'
import type { ScheduledTaskActions } from './scheduled-task-actions'
import { ScheduledTaskCard, ScheduledTaskCardSkeleton } from './scheduled-task-card'

const SEARCH_DELAY_MS = 300
const SKELETON_KEYS = [1, 2, 3, 4, 5]
/**
 * Delay between two neighbouring cards: the card at index 3 starts 3 * 30 = 90 ms late.
 */
const STAGGER_MS = 30
/**
 * Caps the delay at 10 * 30 = 300 ms, so the end of a long list does not wait for its turn.
 */
const MAX_STAGGERED = 10

interface ScheduledTaskListProps {
  readonly tasks: readonly ScheduledTask[]
  readonly isLoading: boolean
  /**
   * Replaces the whole list with a message and a retry button, so set it only when there is
   * nothing to show.
   */
  readonly isError: boolean
  /** Of the further pages. */
  readonly isMoreError: boolean
  /** Further pages are loading by themselves. */
  readonly isDraining: boolean
  /** The keyword that the shown tasks belong to. */
  readonly settledKeyword: string
  /** There are more tasks than are loaded without being asked for. */
  readonly hitPageCap: boolean
  readonly isLoadingMore: boolean
  readonly now: number
  readonly selectedTaskId: string | undefined
  readonly actions: ScheduledTaskActions
  /** Keep its identity. */
  onSearchChange(keyword: string): void
  onRetry(): void
  onLoadMore(): void
  onSelectTask(task: ScheduledTask): void
}

export function ScheduledTaskList(props: ScheduledTaskListProps) {
  const { isError, settledKeyword, onSearchChange } = props
  const reducedMotion = usePrefersReducedMotion()
  const [typed, setTyped] = useState('')
  const [filter, setFilter] = useState<ScheduleFilter>('all')
  const keyword = useSettledText(typed, SEARCH_DELAY_MS)
  // Runs after mounting too, not just after typing. The callback is a dependency, so a new
  // function on every render would report the same keyword again and again.
  useEffect(() => onSearchChange(keyword), [keyword, onSearchChange])

  // Set in an effect, which means that the first render with tasks still counts as the first entry
  // and staggers its cards. It does not go back to false, so cards that arrive later through a
  // search or a filter appear at once.
  const [hasShownTasks, setHasShownTasks] = useState(false)
  const hasTasks = props.tasks.length > 0
  useEffect(() => {
    if (hasTasks) setHasShownTasks(true)
  }, [hasTasks])

  // Starts with the keystroke, before the keyword has settled, and ends when the shown tasks
  // belong to the typed text. An error ends it as well, since the keyword may then not catch up.
  const isSearching = !isError && typed !== settledKeyword
  // The key of the animated container remounts the body and fades it in when the keyword changes
  // or, without a keyword, the filter. During a search a change of filter leaves the key alone,
  // because the shown tasks stay the same.
  return (
    <>
      <div className="mb-4 flex flex-wrap items-center justify-between gap-2">
        <ScheduleFilterTabs value={filter} onChange={setFilter} />
        <CatalogueSearchField
          label={m.scheduleSearch()}
          isSearching={isSearching}
          className="min-w-40 flex-1 sm:max-w-55"
          onSearch={(text) => setTyped(text.trim())}
        />
      </div>
      <motion.div
        key={settledKeyword || filter}
        {...fadePresence(reducedMotion)}
        className="flex flex-1 flex-col gap-3"
      >
        <ListBody {...props} filter={filter} isSearching={isSearching} isFirstEntry={!hasShownTasks} />
      </motion.div>
    </>
  )
}

interface ListBodyProps extends ScheduledTaskListProps {
  readonly filter: ScheduleFilter
  readonly isSearching: boolean
  readonly isFirstEntry: boolean
}

function ListBody(props: ListBodyProps) {
  const { tasks, filter, settledKeyword, isDraining, isSearching, now, selectedTaskId, actions, onSelectTask } = props
  // Search results are shown unfiltered, whichever tab is chosen.
  const shown = settledKeyword === '' ? filterTasks(tasks, filter) : tasks

  // The order matters: an error or a first load also has no tasks and would otherwise be reported
  // as an empty list.
  if (props.isError) return <ScheduledTaskListError onRetry={props.onRetry} />
  if (props.isLoading) return SKELETON_KEYS.map((key) => <ScheduledTaskCardSkeleton key={key} />)
  // While pages are still arriving or a search is under way, a match may yet come, so emptiness is
  // not announced.
  if (shown.length === 0 && !isDraining && !isSearching) {
    if (settledKeyword !== '') return <ScheduledTaskListEmpty title={m.scheduleNoMatch()} />
    const isHelpful = tasks.length === 0 || filter === 'active'
    // With no tasks at all the search finds nothing and the first filter supplies the title,
    // whatever tab is open. With four tasks of which none is paused, the paused tab supplies its
    // own title, and the hint is left out.
    const { emptyTitle } = SCHEDULE_FILTERS.find(({ id }) => tasks.length > 0 && id === filter) ?? SCHEDULE_FILTERS[0]
    return <ScheduledTaskListEmpty title={emptyTitle()} hint={isHelpful && m.scheduleNoneHint()} />
  }
  return (
    <>
      {shown.map((task, index) => (
        <StaggeredEntry key={task.taskId} index={props.isFirstEntry ? index : null}>
          <ScheduledTaskCard
            task={task}
            now={now}
            selected={task.taskId === selectedTaskId}
            actions={actions}
            onSelect={onSelectTask}
          />
        </StaggeredEntry>
      ))}
      {isDraining && <ScheduledTaskCardSkeleton />}
      {props.isMoreError && (
        <p role="alert" className="flex items-center justify-between gap-4 text-xs text-muted-foreground">
          {m.scheduleMoreFailed()}
          <RetryButton disabled={props.isLoadingMore} onClick={props.onLoadMore} />
        </p>
      )}
      {props.hitPageCap && !props.isMoreError && (
        <Button variant="outline" disabled={props.isLoadingMore} className="self-center" onClick={props.onLoadMore}>
          {composerLoadMore()}
        </Button>
      )}
    </>
  )
}

/** Only the first tasks of the page come in one after the other. Null shows the entry at once. */
function StaggeredEntry({ index, children }: { index: number | null; children: ReactNode }) {
  // Fixed when the entry mounts, so the later switch of index to null does not cut a running
  // transition short. Index 0 gives 0 ms and still animates, which is why the check below compares
  // with false and not for a falsy value.
  const [delayMs] = useState(() => index !== null && Math.min(index, MAX_STAGGERED) * STAGGER_MS)
  if (delayMs === false) return <div>{children}</div>
  return (
    <div
      style={{ transitionDelay: `${delayMs}ms` }}
      className="transition-[opacity,translate] duration-enter ease-out starting:opacity-0 motion-safe:starting:translate-y-1"
    >
      {children}
    </div>
  )
}

function ScheduledTaskListEmpty({ title, hint }: { title: string; hint?: ReactNode }) {
  return <PageEmptyState icon={<ActionCardIconPlayRing />} title={title} message={hint} />
}

function ScheduledTaskListError({ onRetry }: { onRetry(): void }) {
  return (
    <PageEmptyState
      icon={<InterfaceIconOffline />}
      title={m.scheduleLoadFailed()}
      message={m.scheduleLoadFailedHint()}
      action={<RetryButton onClick={onRetry} />}
    />
  )
}
