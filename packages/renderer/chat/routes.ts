import { createRoute } from '@tanstack/react-router'
import { lazyComponent } from '#renderer/foundation/routing/lazy-component'
import { screen } from '#renderer/foundation/routing/screen'
import { workspaceRoute } from '#renderer/shell/workspace-route'

// The parent draws the page, so that a new chat stays mounted when its first message gives it an address.
const chatRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/ai',
  component: screen(() => import('./surface/chat-page'), 'ChatPage'),
  errorComponent: lazyComponent(() => import('./surface/chat-page'), 'ChatErrorPage'),
})

const sessionRoute = createRoute({ getParentRoute: () => chatRoute, path: '$sessionId' })

export const chatRoutes = [chatRoute.addChildren([sessionRoute])] as const
