import * as m from '#renderer/messages/schedules'
import { SCHEDULE_STATUS, type ScheduledTask } from '#shared/backend-api/agent-schedules'

export type TaskState = 'active' | 'paused' | 'finished'

export function taskStateOf({ status }: Pick<ScheduledTask, 'status'>): TaskState {
  if (status === SCHEDULE_STATUS.active) return 'active'
  return status === SCHEDULE_STATUS.finished ? 'finished' : 'paused'
}

export const TASK_STATE_NAMES = { active: m.scheduleActive, paused: m.schedulePaused, finished: m.scheduleFinished }

export const SCHEDULE_FILTERS = [
  { id: 'all', label: m.scheduleAll, emptyTitle: m.scheduleNone },
  { id: 'active', label: m.scheduleFilterActive, emptyTitle: m.scheduleNoneActive },
  { id: 'paused', label: m.scheduleFilterPaused, emptyTitle: m.scheduleNonePaused },
  { id: 'finished', label: m.scheduleFilterFinished, emptyTitle: m.scheduleNoneFinished },
] as const
export type ScheduleFilter = (typeof SCHEDULE_FILTERS)[number]['id']

export function filterTasks(tasks: readonly ScheduledTask[], filter: ScheduleFilter): readonly ScheduledTask[] {
  return filter === 'all' ? tasks : tasks.filter((task) => taskStateOf(task) === filter)
}
