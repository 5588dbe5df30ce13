import { createRoute } from '@tanstack/react-router'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'

const mcpResultRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/mcp/result',
  component: screen(() => import('./mcp-result-page'), 'McpResultPage'),
})

const customMcpResultRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/custom-mcp/result',
  component: screen(() => import('./mcp-result-page'), 'CustomMcpResultPage'),
})

/** Where an authorisation ends, often in a browser in which nobody is signed in. */
export const oauthRoutes = [mcpResultRoute, customMcpResultRoute] as const
