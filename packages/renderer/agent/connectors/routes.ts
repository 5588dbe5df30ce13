import { createRoute } from '@tanstack/react-router'
import { screen } from '#renderer/foundation/routing/screen'
import { workspaceRoute } from '#renderer/shell/workspace-route'

export interface ConnectorsSearch {
  /** How an authorisation in the system browser ended, for an app and for one of the user's own connectors. */
  readonly mcpResult?: string
  readonly customMcpAuth?: string
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)

const connectorsRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/ai/connectors',
  validateSearch: ({ mcpResult, customMcpAuth }: Record<string, unknown>): ConnectorsSearch => ({
    mcpResult: textOf(mcpResult),
    customMcpAuth: textOf(customMcpAuth),
  }),
  component: screen(() => import('./connectors-route-view'), 'ConnectorsRouteView'),
})

export const connectorsRoutes = [connectorsRoute] as const
