import { createRoute, notFound } from '@tanstack/react-router'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'
import { getAccessToken } from '#renderer/foundation/session/session'
import { workspaceRoute } from '#renderer/shell/workspace-route'

function requireDevelopment(): void {
  // Packaged pages come under the application's own scheme.
  if (!location.protocol.startsWith('http')) throw notFound()
}

/** Every primitive in all its states, for those who build the application. */
const kitRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/kit',
  beforeLoad: requireDevelopment,
  component: screen(() => import('./kit-page'), 'KitPage'),
})

/** Unsaved work of each kind. Its loader calls the backend, so that a failing backend shows the route error page. */
const leavingRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/kit/leaving',
  beforeLoad: requireDevelopment,
  async loader() {
    const { userProfileRepo } = await import('#renderer/data/account/user-profile-repo')
    await userProfileRepo.fetchUserProfile(await getAccessToken())
  },
  component: screen(() => import('./leaving-page'), 'LeavingPage'),
})

const columnsRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/kit/columns',
  beforeLoad: requireDevelopment,
  component: screen(() => import('./columns-page'), 'ColumnsPage'),
})

export const kitWorkspaceRoutes = [columnsRoute] as const
export const kitRoutes = [kitRoute, leavingRoute] as const
