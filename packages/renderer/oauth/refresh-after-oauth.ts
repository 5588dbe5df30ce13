import type { QueryClient } from '@tanstack/react-query'
import { CUSTOM_CONNECTORS_KEY, MCP_APPS_KEY } from '#renderer/data/connections/connector-queries'
import { CALENDAR_ACCOUNTS_KEY, EXTERNAL_EVENTS_KEY } from './calendar-connection'

/** Refetches everything that a new connection can change. */
export async function refreshAfterOAuthSuccess(client: QueryClient): Promise<void> {
  const keys = [MCP_APPS_KEY, CUSTOM_CONNECTORS_KEY, CALENDAR_ACCOUNTS_KEY, EXTERNAL_EVENTS_KEY]
  await Promise.all(keys.map((queryKey) => client.invalidateQueries({ queryKey })))
}
