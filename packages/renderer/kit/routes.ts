import { createRoute, notFound } from '@tanstack/react-router'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'

/** Every primitive in all its states, for those who build the application. */
const kitRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/kit',
  beforeLoad() {
    // Packaged pages come under the application's own scheme.
    if (!location.protocol.startsWith('http')) throw notFound()
  },
  component: screen(() => import('./kit-page'), 'KitPage'),
})

export const kitRoutes = [kitRoute] as const
