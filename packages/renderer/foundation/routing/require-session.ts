import { createRoute, redirect } from '@tanstack/react-router'
import { getAccessToken } from '../session/session'
import { rootRoute } from './root-route'

/** Around every page that needs a user. Whoever has not signed in does so first and then comes back. */
export const authenticatedRoute = createRoute({
  getParentRoute: () => rootRoute,
  id: '(authenticated)',
  async beforeLoad({ context, location }) {
    const token = await getAccessToken()
    if (token === '') throw redirect({ to: '/auth', search: { redirect: location.href } })
    void context.loadAccount(token)
    return { token }
  },
})
