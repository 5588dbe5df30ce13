import type { McpAccessKeyRecord } from '#shared/backend-api/mcp-access'
import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { serveProvider } from '../outside-services/provider-consent'
import { addAccessCalls, createAccessKey } from './access-calls'
import { addAppCalls, type ConnectedApp, seedConnectedApps } from './app-calls'
import { APP_CATALOGUE } from './app-catalogue'
import { createConsentRequests } from './consent-requests'
import {
  addCustomConnectorCalls,
  CUSTOM_PROVIDER,
  type StoredConnector,
  seedConnectors,
} from './custom-connector-calls'
import { serveOutsideClient } from './outside-client'

declare module '../account/account-data' {
  interface AccountData {
    /** By the app's id. */
    connectedApps: Record<string, ConnectedApp>
    customConnectors: StoredConnector[]
    mcpAccessKey: McpAccessKeyRecord
  }
}

/** Outside services that the agent uses, and outside programs that use the account's data. */
export const connectorsArea: BackendArea = {
  emptyData: () => ({ connectedApps: createRecord(), customConnectors: [], mcpAccessKey: createAccessKey(1) }),
  start(services) {
    const requests = createConsentRequests()
    const providers = [...APP_CATALOGUE.map(({ provider }) => provider), CUSTOM_PROVIDER]
    addAppCalls(services)
    addCustomConnectorCalls(services)
    addAccessCalls(services, requests)
    return {
      seed(account) {
        seedConnectedApps(account)
        seedConnectors(account)
      },
      outside: {
        ...Object.fromEntries(providers.map((provider) => [provider, serveProvider])),
        ...(!services.isClosed && { client: serveOutsideClient(requests) }),
      },
    }
  },
}
