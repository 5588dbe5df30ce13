/*
 * Finds out whether the target of an authorisation is connected now, from the app list, the custom
 * connectors or the calendar accounts, depending on its kind. Nothing here catches a rejection, so
 * a caller has to tell an error from a plain false.
 */
import type { QueryClient } from '@tanstack/react-query'
import { customConnectorRepo, mcpRepo } from '#renderer/data/connections/connector-queries'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { listCalendarAccounts } from '#shared/backend-api/external-calendars'
import { readCalendarConnection } from './calendar-connection'
import type { OAuthFlowTarget } from './oauth-flow-store'

/** Asks the backend, since what a window or a link says about a connection proves nothing. */
export async function isTargetConnected(client: QueryClient, target: OAuthFlowTarget): Promise<boolean> {
  const token = currentAccessToken()
  if (token === '') return false
  // Makes a cached list count as stale, so that fetchQuery asks again instead of returning what
  // was stored before the authorisation.
  const staleTime = 0
  if (target.kind === 'app') {
    const apps = await client.fetchQuery({ ...mcpRepo.availableAppsQuery(token), staleTime })
    return apps.some(({ provider, connection }) => provider === target.provider && connection.kind === 'connected')
  }
  if (target.kind === 'custom-connector') {
    const connectors = await client.fetchQuery({ ...customConnectorRepo.customConnectorsQuery(token), staleTime })
    return connectors.some(({ connectorId, connected }) => connectorId === target.connectorId && connected)
  }
  // An answer of null or undefined counts as no accounts, hence as not connected.
  const accounts = (await callBackend(listCalendarAccounts, { token, domain: 'calendar' })) ?? []
  return accounts.some((account) => {
    const { provider, connected, needsReconnect } = readCalendarConnection(account)
    return provider === target.provider && connected && !needsReconnect
  })
}
