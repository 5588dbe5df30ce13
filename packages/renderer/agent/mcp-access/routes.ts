import { createRoute } from '@tanstack/react-router'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'
import { screen } from '#renderer/foundation/routing/screen'

export interface McpConsentSearch {
  readonly request_id?: string
}

const mcpConsentRoute = createRoute({
  getParentRoute: () => authenticatedRoute,
  path: '/mcp/oauth',
  // The router parses numeric search values as numbers.
  validateSearch: ({ request_id }: Record<string, unknown>): McpConsentSearch =>
    typeof request_id === 'string' || typeof request_id === 'number' ? { request_id: String(request_id) } : {},
  component: screen(() => import('./mcp-consent-page'), 'McpConsentPage'),
})

export const mcpAccessRoutes = [mcpConsentRoute] as const
