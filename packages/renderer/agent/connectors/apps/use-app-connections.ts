import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { connectorConnectFailed } from '#renderer/messages/connectors'
import { refreshAfterOAuthSuccess } from '#renderer/oauth/refresh-after-oauth'
import type { ConnectorOAuthFlow } from '#renderer/oauth/use-connector-oauth-flow'
import type { McpApp } from '#shared/backend-api/connectors'
import type { CredentialRequest } from './credential-dialog'
import type { useMcpAppMutations } from './mcp-app-mutations'

type Connect = ReturnType<typeof useMcpAppMutations>['connect']

/** Connects apps: through the provider's page, or with what the user enters here. */
export function useAppConnections(flow: ConnectorOAuthFlow, connect: Connect) {
  const client = useQueryClient()
  const [credentialRequest, setCredentialRequest] = useState<CredentialRequest | null>(null)
  const [askedProvider, setAskedProvider] = useState<string | null>(null)

  async function askForCredentials({ provider, name }: McpApp): Promise<void> {
    setAskedProvider(provider)
    try {
      const step = await connect(provider)
      if (step.kind !== 'credentials') throw new Error('The app expects an authorisation now')
      setCredentialRequest({ provider, name, fields: step.fields })
    } catch (error) {
      showApiErrorToast(error, () => connectorConnectFailed({ name }))
    } finally {
      setAskedProvider(null)
    }
  }

  function authorize({ provider, name }: McpApp): void {
    flow.start({
      target: { kind: 'app', provider },
      async prepare() {
        const step = await connect(provider)
        if (step.kind !== 'authorize') throw new Error('The app expects credentials now')
        return { authUrl: step.authUrl }
      },
      onEnd({ reason, cause }) {
        if (reason === 'connected') void refreshAfterOAuthSuccess(client)
        // Without a cause the provider has refused, and its page says so.
        if (reason === 'failed' && cause !== undefined) {
          showApiErrorToast(cause, () => connectorConnectFailed({ name }))
        }
      },
    })
  }

  return {
    credentialRequest,
    closeCredentials: () => setCredentialRequest(null),
    /** The app whose credential fields are being fetched. */
    askedProvider,
    /** Must run while the click is handled, since the browser may have to open a popup. */
    connectApp: (app: McpApp) => (app.authType === 'credentials' ? void askForCredentials(app) : authorize(app)),
  }
}
