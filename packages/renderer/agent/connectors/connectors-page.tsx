import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useServiceHas } from '#renderer/foundation/system-config'
import { ControlIconPlus } from '#renderer/icons/control-icons'
import { InterfaceIconOffline } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/connectors'
import { describeOAuthFlowBanner, OAuthFlowBanner } from '#renderer/oauth/oauth-flow-banner'
import { refreshAfterOAuthSuccess } from '#renderer/oauth/refresh-after-oauth'
import { useConnectorOAuthFlow } from '#renderer/oauth/use-connector-oauth-flow'
import { Button } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'
import { Tabs, TabsList, TabsPanel, TabsTrigger } from '#renderer/ui/tabs'
import { McpAppsSurface } from './apps/mcp-apps-surface'
import { useMcpApps } from './apps/use-mcp-apps'
import { ConnectorsSkeleton } from './connectors-skeleton'
import { CustomConnectorsSurface } from './custom/custom-connectors-surface'
import { useConnectorsResultHint } from './use-connectors-result-hint'

const PILL = 'rounded-full px-3 text-xs data-active:bg-accent! data-active:shadow-none!'

export function ConnectorsPage() {
  const client = useQueryClient()
  const isOffered = useServiceHas('connectors')
  const apps = useMcpApps()
  const flow = useConnectorOAuthFlow(useAccessToken(), () => void refreshAfterOAuthSuccess(client))
  const [tab, setTab] = useState<'apps' | 'custom_mcp'>('apps')
  const [isAdding, setIsAdding] = useState(false)
  useConnectorsResultHint(flow.recheck)

  // The open form shows this state itself.
  const isShownByForm = isAdding && flow.state.phase === 'preparing' && flow.state.target === null
  const bannerView = isShownByForm ? null : describeOAuthFlowBanner(flow.state)
  const banner = bannerView && (
    <div className="mb-4">
      <OAuthFlowBanner view={bannerView} onCancel={flow.cancel} onReopen={() => void flow.reopen()} />
    </div>
  )

  // Only an address leads here then. Connectors of one's own would be refused, too.
  if (!isOffered) return <McpAppsSurface apps={[]} flow={flow} />
  if (apps.isLoadingError) {
    return (
      <>
        {banner}
        <PageEmptyState
          icon={<InterfaceIconOffline />}
          title={m.connectorsLoadFailed()}
          message={m.connectorsLoadFailedHint()}
          action={<RetryButton disabled={apps.isFetching} onClick={() => void apps.refetch()} />}
        />
      </>
    )
  }
  if (apps.isPending) {
    return (
      <>
        {banner}
        <ConnectorsSkeleton />
      </>
    )
  }
  return (
    <>
      {banner}
      <Tabs
        value={tab}
        onValueChange={setTab}
        className="gap-4 transition-opacity duration-enter motion-safe:starting:opacity-0"
      >
        <div className="flex items-center justify-between gap-2">
          <TabsList className="gap-0.5 bg-transparent p-0">
            <TabsTrigger value="apps" className={PILL}>
              {m.connectorsTabApps()}
            </TabsTrigger>
            <TabsTrigger value="custom_mcp" className={PILL}>
              {m.connectorsTabOwn()}
            </TabsTrigger>
          </TabsList>
          {tab === 'custom_mcp' && (
            <Button variant="outline" onClick={() => setIsAdding(true)}>
              <ControlIconPlus data-icon="inline-start" />
              {m.ownConnectorAdd()}
            </Button>
          )}
        </div>
        {/* Both stay mounted, so that a connection that is under way can still say how it ended. */}
        <TabsPanel keepMounted value="apps">
          <McpAppsSurface apps={apps.connectors} flow={flow} />
        </TabsPanel>
        <TabsPanel keepMounted value="custom_mcp">
          <CustomConnectorsSurface
            flow={flow}
            isShown={tab === 'custom_mcp'}
            isAdding={isAdding}
            onCloseAdding={() => setIsAdding(false)}
          />
        </TabsPanel>
      </Tabs>
    </>
  )
}
