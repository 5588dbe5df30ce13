import type { ScheduledTask } from '#shared/backend-api/agent-schedules'

/** What the menus of a task do. */
export interface ScheduledTaskActions {
  isStatusPending(taskId: string): boolean
  onOpenChat(task: ScheduledTask): void
  onToggleStatus(task: ScheduledTask): void
  onRequestDelete(task: ScheduledTask): void
}
