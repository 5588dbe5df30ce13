import type { QueryClient } from '@tanstack/react-query'
import { accountListQuery } from '#renderer/calendar/data/account-queries'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { customConnectorRepo, mcpRepo } from '../connectors/connector-queries'
import type { OAuthFlowTarget } from './oauth-flow-store'

/** Asks the backend, since what a window or a link says about a connection proves nothing. */
export async function isTargetConnected(client: QueryClient, target: OAuthFlowTarget): Promise<boolean> {
  const token = currentAccessToken()
  if (token === '') return false
  const staleTime = 0
  if (target.kind === 'app') {
    const apps = await client.fetchQuery({ ...mcpRepo.availableAppsQuery(token), staleTime })
    return apps.some(({ provider, connection }) => provider === target.provider && connection.kind === 'connected')
  }
  if (target.kind === 'custom-connector') {
    const connectors = await client.fetchQuery({ ...customConnectorRepo.customConnectorsQuery(token), staleTime })
    return connectors.some(({ connectorId, connected }) => connectorId === target.connectorId && connected)
  }
  const accounts = await client.fetchQuery({ ...accountListQuery(token), staleTime })
  return accounts.some(
    ({ provider, connected, needsReconnect }) => provider === target.provider && connected && !needsReconnect,
  )
}
