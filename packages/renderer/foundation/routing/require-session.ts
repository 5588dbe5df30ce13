import { createRoute, redirect } from '@tanstack/react-router'
import { getAccessToken } from '../session/session'
import { rootRoute } from './root-route'

/** The parent of every page that needs a user. A signed-out user is sent to sign in and then back. */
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
