import { createRoute, redirect } from '@tanstack/react-router'
import { LANDING_ROUTE } from '#renderer/foundation/routing/internal-route'
import { rootRoute } from '#renderer/foundation/routing/root-route'

export const landingRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/',
  beforeLoad: () => {
    throw redirect({ to: LANDING_ROUTE, replace: true })
  },
})
