import type { CustomConnector } from '#renderer/data/connections/custom-connector'
import { ControlIconMore } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/connectors'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { Switch } from '#renderer/ui/switch'
import { CatalogueCard, CatalogueEmblem } from '../../catalogue/catalogue-card'
import { ConnectorStatusLabel, type ConnectState } from '../connector-status-label'

interface CustomConnectorActions {
  readonly onConnect: (connector: CustomConnector) => void
  readonly onDisconnect: (connector: CustomConnector) => void
  readonly onToggle: (connector: CustomConnector, enabled: boolean) => void
  readonly onEdit: (connector: CustomConnector) => void
  readonly onRemove: (connector: CustomConnector) => void
}

function CustomConnectorToolRow({ name, description }: CustomConnector['tools'][number]) {
  return (
    <li className="border-border py-2 not-first:border-t last:pb-0">
      <p className="font-mono text-xs wrap-anywhere">{name}</p>
      <p className="line-clamp-2 text-xs/4.25 text-muted-foreground">{description}</p>
    </li>
  )
}

function ConnectorMenu({ connector, ...actions }: CustomConnectorActions & { connector: CustomConnector }) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={m.ownConnectorActions({ name: connector.name })}
        render={<Button variant="ghost" size="icon-sm" />}
      >
        <ControlIconMore className="size-4" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={() => actions.onEdit(connector)}>{m.ownConnectorEditAction()}</DropdownMenuItem>
        {connector.connected && (
          <DropdownMenuItem onClick={() => actions.onDisconnect(connector)}>{m.connectorDisconnect()}</DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={() => actions.onRemove(connector)}>
          {m.ownConnectorRemove()}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface CustomConnectorCardProps extends CustomConnectorActions {
  readonly connector: CustomConnector
  readonly connectState: ConnectState
  readonly failure: string | undefined
}

export function CustomConnectorCard({ connector, connectState, failure, ...actions }: CustomConnectorCardProps) {
  const { name, endpoint, iconUrl, connected, enabled, tools } = connector
  const isStarting = connectState === 'starting'
  return (
    <CatalogueCard
      name={name}
      emblem={<CatalogueEmblem name={name} iconUrl={iconUrl} />}
      status={
        <div className="flex min-w-0 flex-col text-xs text-muted-foreground sm:flex-row sm:gap-3">
          <span className="truncate" title={endpoint}>
            {endpoint}
          </span>
          <ConnectorStatusLabel status={connected ? 'connected' : 'not_connected'} connectState={connectState} />
        </div>
      }
      actions={
        <>
          {connected ? (
            <Switch
              aria-label={m.connectorUse({ name })}
              className="me-1"
              checked={enabled}
              onCheckedChange={(next) => actions.onToggle(connector, next)}
            />
          ) : (
            <Button
              variant="outline"
              size="sm"
              aria-label={`${m.connectorConnect()}: ${name}`}
              aria-disabled={isStarting}
              onClick={() => isStarting || actions.onConnect(connector)}
            >
              {m.connectorConnect()}
            </Button>
          )}
          <ConnectorMenu connector={connector} {...actions} />
        </>
      }
    >
      {failure && !connected && (
        <p role="alert" className="text-xs text-destructive sm:ps-10.5">
          {failure}
        </p>
      )}
      {tools.length > 0 && (
        <ul className="max-h-72 overflow-y-auto border-t border-border sm:ms-10.5">
          {tools.map((tool) => (
            <CustomConnectorToolRow key={tool.name} {...tool} />
          ))}
        </ul>
      )}
    </CatalogueCard>
  )
}
