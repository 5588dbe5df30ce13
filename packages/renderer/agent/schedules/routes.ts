import { createRoute } from '@tanstack/react-router'
import { screen } from '#renderer/foundation/routing/screen'
import { trimmedText } from '#renderer/shell/route-targets'
import { workspaceRoute } from '#renderer/shell/workspace-route'

export interface SchedulesSearch {
  /** The task whose details are open. */
  readonly taskId?: string
}

const schedulesRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/ai/scheduled',
  validateSearch: (search: Record<string, unknown>): SchedulesSearch => ({ taskId: trimmedText(search.taskId) }),
  component: screen(() => import('./scheduled-tasks-page'), 'ScheduledTasksPage'),
})

export const schedulesRoutes = [schedulesRoute] as const
