import { createRoute } from '@tanstack/react-router'
import { rootRoute } from '../../app/root-route'
import { screen } from '../../app/screen'

export interface SignInSearch {
  /** Where to go after signing in: a route, or the full address of one of the application's pages. */
  readonly redirect?: string
}

export const signInRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/auth',
  validateSearch: ({ redirect }: Record<string, unknown>): SignInSearch =>
    typeof redirect === 'string' ? { redirect } : {},
  component: screen(() => import('./sign-in-page'), 'SignInPage'),
})
