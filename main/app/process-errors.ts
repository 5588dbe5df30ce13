import type { MainLogger } from '#main/lib/logger'

const TRANSIENT_NET_ERROR_CODES = new Set([
  'ERR_NETWORK_CHANGED',
  'ERR_NETWORK_IO_SUSPENDED',
  'ERR_INTERNET_DISCONNECTED',
  'ERR_NETWORK_ACCESS_DENIED',
  'ERR_CONNECTION_RESET',
  'ERR_CONNECTION_ABORTED',
  'ERR_CONNECTION_CLOSED',
  'ERR_NAME_NOT_RESOLVED',
  'ERR_TIMED_OUT',
])

/** Returns the code of a transient network error from Electron's request layer, or null for any other error. */
export function extractTransientNetworkErrorCode(error: unknown): string | null {
  if (!(error instanceof Error)) return null
  const code = /net::(ERR_[A-Z_]+)/.exec(error.message)?.[1]
  if (code !== undefined && TRANSIENT_NET_ERROR_CODES.has(code)) return code
  const isHostRequest = error.message.includes('net::ERR_') && error.stack?.includes('SimpleURLLoaderWrapper')
  return isHostRequest ? (code ?? 'ERR_UNLISTED_SIMPLE_URL_LOADER') : null
}

export interface ProcessErrorOptions {
  readonly log: MainLogger
  /** With fault reports on, a stray rejection is reported and survived; without, it ends the process. */
  isSentryActive(): boolean
  /** Writes buffered log lines to disk before it returns. */
  flushLog(): void
}

export function createUncaughtExceptionHandler({ log, flushLog }: Pick<ProcessErrorOptions, 'log' | 'flushLog'>) {
  return (error: unknown): void => {
    const code = extractTransientNetworkErrorCode(error)
    if (code === null) {
      log.error('process', 'Uncaught exception', { error: (error instanceof Error && error.stack) || String(error) })
      // Throwing from this handler ends the process without an exit event.
      flushLog()
      throw error
    }
    log.warn('process', 'Ignored transient network uncaughtException', { code })
  }
}

export function createUnhandledRejectionHandler({ log, isSentryActive }: Omit<ProcessErrorOptions, 'flushLog'>) {
  return (reason: unknown): void => {
    const error = reason instanceof Error ? reason : new Error(String(reason))
    const code = extractTransientNetworkErrorCode(error)
    if (code !== null) {
      log.warn('process', 'Ignored transient network unhandledRejection', { code })
      return
    }
    if (!isSentryActive()) throw error
    log.error('process', 'Unhandled promise rejection', { name: error.name })
  }
}

export function installProcessErrorHandlers(options: ProcessErrorOptions): void {
  process.on('uncaughtException', createUncaughtExceptionHandler(options))
  process.on('unhandledRejection', createUnhandledRejectionHandler(options))
}
