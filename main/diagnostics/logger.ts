import { format } from 'node:util'

export type LogData = Record<string, unknown>

/** The core's logger: a scope such as "desktop", a constant message, and the facts as data. */
export interface MainLogger {
  info(scope: string, message: string, data?: LogData): void
  warn(scope: string, message: string, data?: LogData): void
  error(scope: string, message: string, data?: LogData): void
}

function write(level: 'info' | 'warn' | 'error', scope: string, message: string, data?: LogData): void {
  const line = data === undefined ? format('[%s] %s', scope, message) : format('[%s] %s %o', scope, message, data)
  process.stderr.write(`${level} ${line}\n`)
}

export const logMain: MainLogger = {
  info: (scope, message, data) => write('info', scope, message, data),
  warn: (scope, message, data) => write('warn', scope, message, data),
  error: (scope, message, data) => write('error', scope, message, data),
}
