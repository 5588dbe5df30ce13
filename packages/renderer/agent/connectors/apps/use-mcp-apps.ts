import { useQuery } from '@tanstack/react-query'
import { mcpRepo } from '#renderer/data/connections/connector-queries'
import { useWithPendingChanges } from '#renderer/foundation/changes/pending-changes'
import { useAccessToken } from '#renderer/foundation/session/session'
import type { McpApp } from '#shared/backend-api/connectors'

const NO_APPS: readonly McpApp[] = []

/** The apps may have changed in another window or at the provider, so a visible list is read again on every return. */
export function useMcpApps() {
  const apps = mcpRepo.availableAppsQuery(useAccessToken())
  const query = useQuery({
    ...apps,
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
  })
  return { ...query, connectors: useWithPendingChanges(apps.queryKey, query.data ?? NO_APPS) }
}
