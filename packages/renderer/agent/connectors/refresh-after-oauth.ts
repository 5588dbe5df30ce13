import type { QueryClient } from '@tanstack/react-query'
import { externalQueryKeys } from '#renderer/calendar/data/account-queries'
import { CUSTOM_CONNECTORS_KEY, MCP_APPS_KEY } from './connector-queries'

/** Refetches everything that a new connection can change. */
export async function refreshAfterOAuthSuccess(client: QueryClient): Promise<void> {
  const keys = [MCP_APPS_KEY, CUSTOM_CONNECTORS_KEY, externalQueryKeys.accountsRoot, externalQueryKeys.eventsRoot]
  await Promise.all(keys.map((queryKey) => client.invalidateQueries({ queryKey })))
}
