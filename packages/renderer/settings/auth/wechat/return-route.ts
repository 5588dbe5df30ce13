import { createRoute } from '@tanstack/react-router'
import { rootRoute } from '../../../app/root-route'
import { screen } from '../../../app/screen'
import type { WeChatCallback } from './complete-web-login'

export const weChatReturnRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/auth/wechatWebLoginRedirect',
  // A number in an address arrives as one.
  validateSearch: ({ code, state }: Record<string, unknown>): WeChatCallback => ({
    code: code === undefined ? '' : String(code),
    ...(state !== undefined && { state: String(state) }),
  }),
  component: screen(() => import('./return-page'), 'WeChatReturnPage'),
})
