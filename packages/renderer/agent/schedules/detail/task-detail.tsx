import { InterfaceIconChatBubble } from '#renderer/icons/interface-icons'
import { InterfaceIconClock } from '#renderer/icons/workspace-icons'
import * as m from '#renderer/messages/schedules'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { Skeleton } from '#renderer/ui/skeleton'
import type { ScheduledTask, ScheduleTaskPatch } from '#shared/backend-api/agent-schedules'
import { DetailPanel } from '../../catalogue/detail-panel'
import { describeNextRun, describeRunTime } from '../describe-schedule'
import { TASK_STATE_NAMES, taskStateOf } from '../schedule-filters'
import type { ScheduledTaskActions } from '../scheduled-task-actions'
import { ScheduledTaskActionsMenu } from '../scheduled-task-actions-menu'
import { ChannelRow } from './channel-row'
import { ScheduleFrozenBadge, ScheduleSectionHeading } from './detail-row'
import { ScheduleRows } from './schedule-rows'
import { ScheduleTitleEditor } from './schedule-title-editor'

export type UpdateTask = (task: ScheduledTask, patch: ScheduleTaskPatch) => Promise<unknown>

interface TaskDetailProps {
  readonly task: ScheduledTask
  readonly actions: ScheduledTaskActions
  /** When the task's schedule was last saved here. */
  readonly savedRuleAt: number | undefined
  readonly onUpdate: UpdateTask
  onClose(): void
}

/** Every value saves itself when it changes. Key it by the task. */
export function TaskDetail({ task, actions, savedRuleAt, onUpdate, onClose }: TaskDetailProps) {
  const canEdit = taskStateOf(task) !== 'finished'
  return (
    <DetailPanel
      label={task.title}
      actions={<ScheduledTaskActionsMenu task={task} actions={actions} />}
      onClose={onClose}
    >
      <div className="flex flex-col gap-1.5">
        <ScheduleTitleEditor task={task} canEdit={canEdit} onUpdate={onUpdate} />
        <TaskStateLine task={task} />
      </div>
      {task.prompt && (
        <section>
          <ScheduleSectionHeading>{m.scheduleInstruction()}</ScheduleSectionHeading>
          <p data-selectable="true" className="text-read wrap-anywhere whitespace-pre-wrap">
            {task.prompt}
          </p>
        </section>
      )}
      <section className="group/rows">
        <ScheduleSectionHeading action={!canEdit && <ScheduleFrozenBadge />}>
          {m.scheduleHeading()}
        </ScheduleSectionHeading>
        <ScheduleRows task={task} canEdit={canEdit} savedAt={savedRuleAt} onUpdate={onUpdate} />
      </section>
      <section className="group/rows">
        <ScheduleSectionHeading
          action={
            task.sessionId && (
              <Button variant="ghost" size="sm" className="-my-1 -me-2" onClick={() => actions.onOpenChat(task)}>
                <InterfaceIconChatBubble data-icon="inline-start" />
                {m.scheduleOpenChat()}
              </Button>
            )
          }
        >
          {m.scheduleResults()}
        </ScheduleSectionHeading>
        <ChannelRow task={task} canEdit={canEdit} onUpdate={onUpdate} />
      </section>
    </DetailPanel>
  )
}

const STATE_DOTS = { active: 'bg-success', paused: 'bg-warning-mark', finished: 'bg-input' }

function TaskStateLine({ task }: { task: ScheduledTask }) {
  const state = taskStateOf(task)
  const nextRun = state === 'active' ? describeNextRun(task, describeRunTime) : null
  return (
    <p role="status" className="flex flex-wrap items-center gap-x-1.5 text-xs text-muted-foreground tabular-nums">
      <span aria-hidden="true" className={joinClassNames('size-1.5 rounded-full', STATE_DOTS[state])} />
      <span>{TASK_STATE_NAMES[state]()}</span>
      {nextRun !== null && (
        <>
          <span aria-hidden="true">·</span>
          <span>{nextRun}</span>
        </>
      )}
    </p>
  )
}

export function TaskDetailSkeleton({ onClose }: { onClose(): void }) {
  return (
    <DetailPanel label={m.scheduleHeading()} onClose={onClose}>
      <div aria-hidden="true" className="flex flex-col gap-6">
        <Skeleton className="h-7 w-3/5" />
        <Skeleton className="h-18 w-full" />
        <Skeleton className="h-33 w-full rounded-lg" />
      </div>
    </DetailPanel>
  )
}

/** For a link to a task that was deleted. */
export function TaskDetailMissing({ onClose }: { onClose(): void }) {
  return (
    <DetailPanel label={m.scheduleGone()} onClose={onClose}>
      <PageEmptyState icon={<InterfaceIconClock />} title={m.scheduleGone()} message={m.scheduleGoneHint()} />
    </DetailPanel>
  )
}
