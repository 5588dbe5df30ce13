import { createRoute } from '@tanstack/react-router'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'
import { screen } from '#renderer/foundation/routing/screen'

/** The parent of every route that is shown inside the workspace frame. */
export const workspaceRoute = createRoute({
  getParentRoute: () => authenticatedRoute,
  id: '(workspace)',
  component: screen(() => import('./signed-in/authenticated-layout'), 'AuthenticatedLayout'),
  pendingComponent: screen(() => import('./app-shell-skeleton'), 'AppShellSkeleton'),
  pendingMinMs: 0,
})
