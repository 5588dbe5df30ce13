export const SYNC_LOG = {
  createFailed: 'web-sync: failed to create socket',
  decodeFailed: 'web-sync: failed to decode message',
  handlerFailed: 'web-sync: envelope handler failed',
  refreshFailed: 'web-sync: failed to refresh on open',
  authFailure: 'web-sync: closed by auth failure; halting reconnect',
  reconnectScheduled: 'web-sync: reconnect scheduled',
  socketError: 'web-sync: socket error',
} as const

export interface SyncLogger {
  debug(message: string, data?: unknown): void
  warn(message: string, data?: unknown): void
}

const DOMAIN = 'ws-sync'
const MAX_CAUSE_DEPTH = 3

/** What is logged with a message. Frames hold the user's data, so the contents of objects never are. */
export function syncLogContext(message: string, data: unknown): Record<string, unknown> {
  const hasOwnNumbers = message === SYNC_LOG.authFailure || message === SYNC_LOG.reconnectScheduled
  if (hasOwnNumbers && typeof data === 'object') return { domain: DOMAIN, ...data }
  return { domain: DOMAIN, ...(data !== undefined && { detail: describe(data, []) }) }
}

function describe(value: unknown, chain: readonly Error[]): object {
  if (!(value instanceof Error))
    return { type: value === null ? 'null' : Array.isArray(value) ? 'array' : typeof value }
  if (chain.includes(value)) return { type: 'circular-error' }
  if (chain.length > MAX_CAUSE_DEPTH) return { type: 'cause-depth-limit' }
  // A socket that cannot be created names the subprotocol in its message, and that holds the token.
  const message = value.message.replace(/x-access-token_\S+/g, 'x-access-token_[redacted]')
  return { name: value.name, message, cause: describe(value.cause, [...chain, value]) }
}
