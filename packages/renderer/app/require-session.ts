import type { QueryClient } from '@tanstack/react-query'
import { createRoute, redirect } from '@tanstack/react-router'
import { getAccessToken } from '../foundation/session/session'
import { rootRoute } from './root-route'

/** Around every page that needs a user. Whoever has not signed in does so first and then comes back. */
export const authenticatedRoute = createRoute({
  getParentRoute: () => rootRoute,
  id: '(authenticated)',
  async beforeLoad({ context, location }) {
    const token = await getAccessToken()
    if (token === '') throw redirect({ to: '/auth', search: { redirect: location.href } })
    void loadAccount(context.queryClient, token)
    return { token }
  },
})

// Loaded on demand: a page shows its first frame without a call of the backend.
async function loadAccount(client: QueryClient, token: string): Promise<void> {
  const account = await import('../settings/account/load-account')
  await account.loadAccount(client, token)
}
