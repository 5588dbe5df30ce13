import * as m from '#renderer/messages/connectors'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Spinner } from '#renderer/ui/spinner'

const STATUSES = {
  connected: { text: m.connectorConnected, dot: 'bg-success' },
  not_connected: { text: m.connectorNotConnected, dot: 'bg-input' },
  expired: { text: m.connectorExpired, dot: 'bg-warning-mark' },
}
export type ConnectorStatus = keyof typeof STATUSES

const CONNECT_TEXTS = { starting: m.connectorConnecting, waiting: m.connectorWaiting }
/** How far a connection that the user has started is: asking the backend, or waiting for the provider. */
export type ConnectState = 'idle' | keyof typeof CONNECT_TEXTS

interface ConnectorStatusLabelProps {
  readonly status: ConnectorStatus
  readonly connectState: ConnectState
}

export function ConnectorStatusLabel({ status, connectState }: ConnectorStatusLabelProps) {
  const { text, dot } = STATUSES[status]
  return (
    <span aria-live="polite" className="flex items-center gap-1.5 text-xs text-muted-foreground">
      {connectState === 'idle' ? (
        <span aria-hidden="true" className={joinClassNames('size-1.5 shrink-0 rounded-full', dot)} />
      ) : (
        <Spinner aria-hidden="true" className="size-2.5" />
      )}
      <span className="truncate">{connectState === 'idle' ? text() : CONNECT_TEXTS[connectState]()}</span>
    </span>
  )
}
