import * as m from '#renderer/messages/connectors'
import { Button } from '#renderer/ui/button'
import { Switch } from '#renderer/ui/switch'
import type { McpApp } from '#shared/backend-api/connectors'
import { CatalogueCard, CatalogueEmblem } from '../../catalogue/catalogue-card'
import { type ConnectorStatus, ConnectorStatusLabel, type ConnectState } from '../connector-status-label'

export function appStatusOf({ connection }: McpApp): ConnectorStatus {
  return connection.kind === 'connected' || connection.kind === 'expired' ? connection.kind : 'not_connected'
}

interface ConnectButtonProps {
  readonly app: McpApp
  readonly isStarting: boolean
  readonly size?: 'sm'
  readonly onConnect: () => void
}

export function ConnectButton({ app, isStarting, size, onConnect }: ConnectButtonProps) {
  const label = appStatusOf(app) === 'expired' ? m.connectorReconnect() : m.connectorConnect()
  return (
    <Button
      variant="outline"
      size={size}
      aria-label={`${label}: ${app.name}`}
      // It keeps the focus while the connection starts.
      aria-disabled={isStarting}
      onClick={() => isStarting || onConnect()}
    >
      {label}
    </Button>
  )
}

interface McpAppCardProps {
  readonly app: McpApp
  readonly connectState: ConnectState
  readonly onConnect: () => void
  readonly onToggleOpen: (open: boolean) => void
  readonly onOpenDetail: () => void
}

export function McpAppCard({ app, connectState, onConnect, onToggleOpen, onOpenDetail }: McpAppCardProps) {
  const { name, icon, summary, description, isOpen } = app
  const status = appStatusOf(app)
  const action =
    status === 'connected' ? (
      <Switch aria-label={m.connectorUse({ name })} checked={isOpen} onCheckedChange={onToggleOpen} />
    ) : (
      <ConnectButton app={app} isStarting={connectState === 'starting'} size="sm" onConnect={onConnect} />
    )
  return (
    <CatalogueCard
      name={name}
      emblem={<CatalogueEmblem name={name} iconUrl={icon} />}
      status={<ConnectorStatusLabel status={status} connectState={connectState} />}
      actions={action}
      about={summary?.trim() || description}
      onOpen={onOpenDetail}
    />
  )
}
