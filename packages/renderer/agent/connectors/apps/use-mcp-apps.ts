import { useQuery } from '@tanstack/react-query'
import { useAccessToken } from '#renderer/foundation/session/session'
import type { McpApp } from '#shared/backend-api/connectors'
import { mcpRepo } from '../connector-queries'

const NO_APPS: readonly McpApp[] = []

/** The apps may have changed in another window or at the provider, so a visible list is read again on every return. */
export function useMcpApps() {
  const query = useQuery({
    ...mcpRepo.availableAppsQuery(useAccessToken()),
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
  })
  return { ...query, connectors: query.data ?? NO_APPS }
}
