import { useState } from 'react'
import { InterfaceIconPlug } from '#renderer/icons/workspace-icons'
import { connectorsNoApps, connectorsNoAppsTitle } from '#renderer/messages/connectors'
import type { ConnectorOAuthFlow } from '#renderer/oauth/use-connector-oauth-flow'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import type { McpApp } from '#shared/backend-api/connectors'
import { CATALOGUE_GRID } from '../../catalogue/catalogue-page'
import { connectStateOf } from '../connect-state'
import type { ConnectState } from '../connector-status-label'
import { CredentialDialog } from './credential-dialog'
import { McpAppCard } from './mcp-app-card'
import { McpAppDetailDialog } from './mcp-app-detail-dialog'
import { useMcpAppMutations } from './mcp-app-mutations'
import { useAppConnections } from './use-app-connections'

interface McpAppsSurfaceProps {
  readonly apps: readonly McpApp[]
  readonly flow: ConnectorOAuthFlow
}

/** The outside services that the backend offers. */
export function McpAppsSurface({ apps, flow }: McpAppsSurfaceProps) {
  const mutations = useMcpAppMutations()
  const connections = useAppConnections(flow, mutations.connect)
  const [openedProvider, setOpenedProvider] = useState<string | null>(null)
  const opened = apps.find(({ provider }) => provider === openedProvider)

  function connectStateOfApp(provider: string): ConnectState {
    if (connections.askedProvider === provider) return 'starting'
    return connectStateOf(flow.state, (target) => target.kind === 'app' && target.provider === provider)
  }

  if (apps.length === 0) {
    return <PageEmptyState icon={<InterfaceIconPlug />} title={connectorsNoAppsTitle()} message={connectorsNoApps()} />
  }
  return (
    <>
      <div className={CATALOGUE_GRID}>
        {apps.map((app) => {
          const { provider } = app
          return (
            <McpAppCard
              key={provider}
              app={app}
              connectState={connectStateOfApp(provider)}
              onConnect={() => connections.connectApp(app)}
              onToggleOpen={(open) => mutations.setOpen({ provider, open })}
              onOpenDetail={() => setOpenedProvider(provider)}
            />
          )
        })}
      </div>
      <McpAppDetailDialog
        app={opened}
        isStarting={opened !== undefined && connectStateOfApp(opened.provider) === 'starting'}
        onClose={() => setOpenedProvider(null)}
        onConnect={(app) => {
          // What follows is shown on the page, or in a dialog of its own.
          setOpenedProvider(null)
          connections.connectApp(app)
        }}
        onDisconnect={({ provider }) => mutations.disconnect({ provider })}
        onToolChange={({ provider }, code, enabled) => mutations.setToolEnabled({ provider, code, enabled })}
        onGroupChange={({ provider }, access) => mutations.setGroupAccess({ provider, access })}
      />
      {connections.credentialRequest && (
        <CredentialDialog
          request={connections.credentialRequest}
          onClose={connections.closeCredentials}
          onSubmit={(provider, credentials) => mutations.submitCredentials({ provider, credentials })}
        />
      )}
    </>
  )
}
