import type { PortHandlers } from './port-connection'

/** What stands behind a port: a PCM writer or a transcode. */
export interface PortService<Request> extends Omit<PortHandlers<Request>, 'onRemoteClose'> {
  /** Resolves when the service has given up its file, for whatever reason. Its port is closed then. */
  readonly ended: Promise<void>
  /** The page closed its end of the port. */
  disconnect(): void
  /** The page is gone, its grant ran out, or the application quits. Never fails. */
  tearDown(): Promise<void>
}
