import { createRoute } from '@tanstack/react-router'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'
import type { WeChatCallback } from './wechat/complete-web-login'

export interface SignInSearch {
  /** Where to go after signing in: a route, or the full address of one of the application's pages. */
  readonly redirect?: string
}

const signInRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/auth',
  validateSearch: ({ redirect }: Record<string, unknown>): SignInSearch =>
    typeof redirect === 'string' ? { redirect } : {},
  component: screen(() => import('./sign-in-page'), 'SignInPage'),
})

const weChatReturnRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/auth/wechatWebLoginRedirect',
  // The router parses numeric search values as numbers.
  validateSearch: ({ code, state }: Record<string, unknown>): WeChatCallback => ({
    code: code === undefined ? '' : String(code),
    ...(state !== undefined && { state: String(state) }),
  }),
  component: screen(() => import('./wechat/return-page'), 'WeChatReturnPage'),
})

export const authRoutes = [signInRoute, weChatReturnRoute] as const
