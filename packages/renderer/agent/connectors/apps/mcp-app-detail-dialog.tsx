import { useRef } from 'react'
import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import * as m from '#renderer/messages/connectors'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { ResourceAvatar } from '#renderer/ui/resource-avatar'
import type { McpApp } from '#shared/backend-api/connectors'
import { appStatusOf, ConnectButton } from './mcp-app-card'
import { McpToolsSection } from './mcp-tools-section'
import type { ToolAccess } from './tool-access'

interface McpAppActions {
  readonly isStarting: boolean
  readonly onConnect: (app: McpApp) => void
  readonly onDisconnect: (app: McpApp) => void
  readonly onToolChange: (app: McpApp, code: string, enabled: boolean) => void
  readonly onGroupChange: (app: McpApp, access: ToolAccess) => void
}

function McpAppDetailBody({ app, ...actions }: McpAppActions & { app: McpApp }) {
  const { name, icon, tools, externalAccount } = app
  const isConnected = appStatusOf(app) === 'connected'
  const summary = app.summary?.trim()
  const description = app.description.trim()
  return (
    <div className="flex flex-col gap-4 px-6 pt-2 pb-6 text-row">
      <div className="flex items-center gap-3">
        <ResourceAvatar name={name} iconUrl={icon} size={44} className="rounded-lg" />
        <div className="min-w-0 flex-1">
          <p className="truncate text-lg font-semibold">{name}</p>
          {isConnected && externalAccount && externalAccount !== name && (
            <p className="truncate text-xs text-muted-foreground">{externalAccount}</p>
          )}
        </div>
        {isConnected ? (
          <Button variant="destructive" onClick={() => actions.onDisconnect(app)}>
            {m.connectorDisconnect()}
          </Button>
        ) : (
          <ConnectButton app={app} isStarting={actions.isStarting} onConnect={() => actions.onConnect(app)} />
        )}
      </div>
      {(summary || description) && (
        <div className="flex flex-col gap-1.5 text-pretty">
          {summary && summary !== description && <p>{summary}</p>}
          {description && <p className="text-muted-foreground">{description}</p>}
        </div>
      )}
      <McpToolsSection
        tools={tools}
        disabled={!isConnected}
        onToolChange={(code, enabled) => actions.onToolChange(app, code, enabled)}
        onGroupChange={(access) => actions.onGroupChange(app, access)}
      />
    </div>
  )
}

interface McpAppDetailDialogProps extends McpAppActions {
  /** The dialog is open while there is one. */
  readonly app: McpApp | undefined
  readonly onClose: () => void
}

export function McpAppDetailDialog({ app, onClose, ...actions }: McpAppDetailDialogProps) {
  const shown = useRetainedValue(app)
  const focusReturn = useFocusReturn()
  const popup = useRef<HTMLDivElement>(null)
  return (
    <Dialog open={app !== undefined} onOpenChange={(open) => open || onClose()}>
      <DialogContent
        ref={popup}
        className="max-h-[85dvh] min-h-[min(35rem,85dvh)] gap-0 overflow-hidden p-0 sm:max-w-[min(45rem,calc(100vw-2rem))]"
        {...focusReturn}
        initialFocus={() => {
          focusReturn.initialFocus()
          // The first control disconnects the app.
          return popup.current
        }}
      >
        <DialogTitle className="sr-only">{shown?.name}</DialogTitle>
        <p aria-hidden="true" className="flex h-10 shrink-0 items-center px-6 text-xs text-muted-foreground">
          {m.connectorDetails()}
        </p>
        <div className="min-h-0 flex-1 overflow-y-auto">{shown && <McpAppDetailBody app={shown} {...actions} />}</div>
      </DialogContent>
    </Dialog>
  )
}
