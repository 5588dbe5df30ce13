/*
 * Puts the task list, the detail panel of the open task, a composer and the delete question on one
 * page. The id of the open task lives in the URL, while the keyword and the pending deletion are
 * local state. Two queries feed the page: one follows the keyword and fills the list, the other
 * has no keyword and helps to find the open task. Changes from the list and the panel go through
 * the same actions object and the same mutations.
 */
import { useNavigate, useSearch } from '@tanstack/react-router'
import { useCallback, useMemo, useState } from 'react'
import { HomeComposer } from '#renderer/chat/composer/home-composer'
import { pendingQuestionAtom } from '#renderer/chat/composer/pending-composer-skill'
import { useMinuteClock } from '#renderer/foundation/browser/use-minute-clock'
import { useAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/schedules'
import { sidebarScheduled } from '#renderer/messages/sidebar'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { SCHEDULE_STATUS, type ScheduledTask } from '#shared/backend-api/agent-schedules'
import { CataloguePage } from '../catalogue/catalogue-page'
import { useCardDeletion } from '../catalogue/use-card-deletion'
import { TaskDetail, TaskDetailMissing, TaskDetailSkeleton } from './detail/task-detail'
import { taskStateOf } from './schedule-filters'
import { useScheduleStatusMutation, useSchedulesInfiniteQuery } from './schedule-queries'
import type { ScheduledTaskActions } from './scheduled-task-actions'
import { ScheduledTaskList } from './scheduled-task-list'

// The mutations take a failed change back and say so.
const ignoreFailure = () => {}

export function ScheduledTasksPage() {
  const token = useAccessToken()
  const navigate = useNavigate()
  const { taskId } = useSearch({ strict: false })
  const now = useMinuteClock()
  const [keyword, setKeyword] = useState('')
  // The task stays here after the question is answered and only isAsking turns false, so the
  // dialog keeps its title text while it closes.
  const [deleting, setDeleting] = useState<{ task: ScheduledTask; isAsking: boolean } | null>(null)
  const { willDelete, findNextFocus } = useCardDeletion()

  const list = useSchedulesInfiniteQuery({ token, keyword, refreshOnMount: true })
  // The open task need not be among the results of a search.
  const all = useSchedulesInfiniteQuery({ token })
  const { setStatus, update, remove, isStatusPending, ruleUpdateConfirmed } = useScheduleStatusMutation({ token })

  // Keeps the same array until the query has new data, so the minute clock does not flatten the
  // pages again.
  const tasks = useMemo(() => list.data?.pages.flatMap(({ items }) => items) ?? [], [list.data])
  // The search results come first, so their copy wins when a task is in both queries. Undefined
  // means that neither has it, or that no task is open.
  const selected = [...tasks, ...(all.data?.pages.flatMap(({ items }) => items) ?? [])].find(
    (task) => task.taskId === taskId,
  )

  // Replaces the history entry, so going back leaves the page instead of stepping through the
  // tasks that were opened.
  const select = useCallback(
    (id: string | undefined) => void navigate({ to: '/ai/scheduled', search: { taskId: id }, replace: true }),
    [navigate],
  )
  // Needs a stable identity, as it reaches the memoized cards.
  const selectTask = useCallback((task: ScheduledTask) => select(task.taskId), [select])

  // Memoized for the same cards: a fresh object on each render would defeat their memo.
  const actions = useMemo(
    (): ScheduledTaskActions => ({
      isStatusPending,
      // A task without a session has no chat to open, and the call then does nothing.
      onOpenChat: ({ sessionId }) => {
        if (sessionId) void navigate({ to: '/ai/$sessionId', params: { sessionId } })
      },
      onToggleStatus(task) {
        // Active tasks are paused; both paused and finished ones are set to active.
        const status = taskStateOf(task) === 'active' ? SCHEDULE_STATUS.paused : SCHEDULE_STATUS.active
        setStatus({ taskId: task.taskId, status }).catch(ignoreFailure)
      },
      onRequestDelete: (task) => setDeleting({ task, isAsking: true }),
    }),
    [isStatusPending, navigate, setStatus],
  )

  // Closes the question and sends the removal without waiting for its result. The title is handed
  // to willDelete first, before the card can leave the list.
  function confirmDelete(): void {
    if (deleting === null) return
    const { taskId: id, title } = deleting.task
    willDelete(title)
    setDeleting((last) => last && { ...last, isAsking: false })
    // The panel closes before the removal, or it would report the task as missing once both
    // queries had dropped it.
    if (id === taskId) select(undefined)
    remove(id).catch(ignoreFailure)
  }

  const onClose = () => select(undefined)

  // A task that was found is shown even if a query is loading or has failed. The key on the detail
  // gives each task a fresh panel, so no state is carried from one to the next.
  function renderDetail() {
    if (taskId === undefined) return null
    if (selected !== undefined) {
      return (
        <TaskDetail
          key={taskId}
          task={selected}
          actions={actions}
          savedRuleAt={ruleUpdateConfirmed?.taskId === taskId ? ruleUpdateConfirmed.at : undefined}
          onUpdate={update}
          onClose={onClose}
        />
      )
    }
    // The task may be on a page that has yet to arrive, so it counts as missing only when loading
    // and draining are over without an error. After an error nothing can be said about it, and the
    // panel stays shut.
    if (all.isLoading || all.isDraining) return <TaskDetailSkeleton onClose={onClose} />
    return all.isError ? null : <TaskDetailMissing onClose={onClose} />
  }

  return (
    <CataloguePage
      title={sidebarScheduled()}
      intro={m.scheduleIntro()}
      sidePanel={renderDetail()}
      onCloseSidePanel={onClose}
    >
      <ScheduledTaskList
        tasks={tasks}
        isLoading={list.isLoading}
        // Tasks that are already shown stay when only their refresh or a further page fails.
        isError={list.isLoadingError}
        isMoreError={list.isFetchNextPageError}
        isDraining={list.isDraining}
        settledKeyword={list.settledKeyword}
        hitPageCap={list.hitPageCap}
        isLoadingMore={list.isFetchingNextPage}
        now={now}
        selectedTaskId={taskId}
        actions={actions}
        onSearchChange={setKeyword}
        onRetry={() => void list.refetch()}
        onLoadMore={() => void list.fetchNextPage()}
        onSelectTask={selectTask}
      />
      <HomeComposer
        key={token}
        token={token}
        className="sticky bottom-0 -mx-2 mt-6 -mb-10 bg-background px-2 pb-4 before:pointer-events-none before:absolute before:inset-x-0 before:bottom-full before:h-5 before:bg-linear-to-t before:from-background"
        onSubmit={(question) => {
          // Stored before navigating, because the route itself does not carry the question.
          pendingQuestionAtom.set(question)
          void navigate({ to: '/ai' })
        }}
      />
      <ConfirmDialog
        open={deleting?.isAsking ?? false}
        title={m.scheduleDeleteTitle()}
        description={m.scheduleDeleteDescription({ title: deleting?.task.title ?? '' })}
        confirmLabel={m.scheduleDelete()}
        onOpenChange={() => setDeleting((last) => last && { ...last, isAsking: false })}
        onConfirm={confirmDelete}
        findNextFocus={findNextFocus}
      />
    </CataloguePage>
  )
}
