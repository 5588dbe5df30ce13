import { useQuery } from '@tanstack/react-query'
import { useAccessToken } from '#renderer/foundation/session/session'
import { customConnectorRepo } from '../connector-queries'
import type { CustomConnector } from '../custom-connector'

const NO_CONNECTORS: readonly CustomConnector[] = []

export function useCustomConnectors(enabled: boolean) {
  const token = useAccessToken()
  const query = useQuery({
    ...customConnectorRepo.customConnectorsQuery(token),
    enabled: enabled && token !== '',
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
  })
  return { ...query, connectors: query.data ?? NO_CONNECTORS }
}
