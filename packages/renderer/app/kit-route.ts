import { createRoute, notFound } from '@tanstack/react-router'
import { rootRoute } from './root-route'
import { screen } from './screen'

/** Every primitive in all its states, for those who build the application. */
export const kitRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/kit',
  beforeLoad() {
    // Packaged pages come under the application's own scheme.
    if (!location.protocol.startsWith('http')) throw notFound()
  },
  component: screen(() => import('../kit/kit-page'), 'KitPage'),
})
