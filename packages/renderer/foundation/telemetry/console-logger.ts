const LEVELS = ['debug', 'info', 'warn', 'error'] as const

type ConsoleLevel = (typeof LEVELS)[number]

export interface ConsoleLoggerOptions {
  readonly prefix: string
  readonly enableInDev?: boolean
  readonly enableInProd?: boolean
  readonly minLevel?: ConsoleLevel
}

export type ConsoleLogger = Record<ConsoleLevel, (...args: unknown[]) => void> & {
  log(level: ConsoleLevel, ...args: unknown[]): void
}

/** Prints to the page's console under a prefix. Errors show in every build, the rest only where it is enabled. */
export function createLogger(
  options: ConsoleLoggerOptions,
  isDevelopment = import.meta.env?.DEV === true,
): ConsoleLogger {
  const { prefix, enableInDev = true, enableInProd = false, minLevel = 'debug' } = options
  const isEnabled = isDevelopment ? enableInDev : enableInProd

  function log(level: ConsoleLevel, ...args: unknown[]): void {
    const isShown = level === 'error' || (isEnabled && LEVELS.indexOf(level) >= LEVELS.indexOf(minLevel))
    if (isShown) console[level === 'info' ? 'log' : level](`[${prefix}]`, ...args)
  }

  const at =
    (level: ConsoleLevel) =>
    (...args: unknown[]) =>
      log(level, ...args)
  return { log, debug: at('debug'), info: at('info'), warn: at('warn'), error: at('error') }
}

/** Prints in development builds, and errors in every build. */
export const createScopedLogger = (prefix: string) => createLogger({ prefix })
