import { useQuery } from '@tanstack/react-query'
import { customConnectorRepo } from '#renderer/data/connections/connector-queries'
import type { CustomConnector } from '#renderer/data/connections/custom-connector'
import { useWithPendingChanges } from '#renderer/foundation/changes/pending-changes'
import { useAccessToken } from '#renderer/foundation/session/session'

const NO_CONNECTORS: readonly CustomConnector[] = []

export function useCustomConnectors(enabled: boolean) {
  const token = useAccessToken()
  const list = customConnectorRepo.customConnectorsQuery(token)
  const query = useQuery({
    ...list,
    enabled: enabled && token !== '',
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
  })
  return { ...query, connectors: useWithPendingChanges(list.queryKey, query.data ?? NO_CONNECTORS) }
}
