export type LogData = Record<string, unknown>

/** The core's logger: a scope such as "desktop", a constant message, and the facts as data. It never throws. */
export interface MainLogger {
  info(scope: string, message: string, data?: LogData): void
  warn(scope: string, message: string, data?: LogData): void
  error(scope: string, message: string, data?: LogData): void
}
