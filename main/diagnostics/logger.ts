import { Console } from 'node:console'
import path from 'node:path'
import type { Os } from '#main/lib/host-platform'
import type { LogData, MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'
import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { addDesktopBreadcrumb } from './desktop-reporter'
import { formatLogRecord } from './format-log-record'
import { createLogFileWriter } from './log-file-writer'
import {
  buildDesktopDailyLogFileName,
  type LogDirectoryOptions,
  pruneExpiredDesktopLogs,
  resolveDesktopLogDirectory,
} from './log-files'
import { readRuntimeRedactionHints } from './redaction-hints'

const DESKTOP_LOG_MAX_FILE_BYTES = 10 * 1024 * 1024

type LogLevel = 'debug' | 'info' | 'warn' | 'error'
type ConsoleOutput = Pick<Console, LogLevel | 'log'>

const CONSOLE_LEVELS = { debug: 'debug', log: 'info', info: 'info', warn: 'warn', error: 'error' } as const
const BREADCRUMB_LEVELS = { info: 'info', warn: 'warning', error: 'error' } as const

export interface MainLoggerOptions extends LogDirectoryOptions {
  readonly nativeOs: Os
  readonly now?: () => Date
  /** The file name prefix; it differs between flavors installed side by side. */
  readonly packageName?: string
  readonly hints?: RedactionHints
  /** Tells the host where the application's logs are. */
  readonly setLogFolder?: (directory: string) => void
  /** The console whose calls are also logged. */
  readonly console?: ConsoleOutput
}

/** Runs one step of the log. A step that fails does not keep the next one from running. */
function attempt(step: () => void): void {
  try {
    step()
  } catch {
    // There is nowhere else to report it.
  }
}

const pad = (value: number, digits = 2) => String(value).padStart(digits, '0')

function formatLineStart(level: LogLevel, date: Date): string {
  const day = `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`
  const time = `${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`
  return `[${day} ${time}.${pad(date.getMilliseconds(), 3)}] [${level}] `
}

/** Builds the log: every record goes to the terminal as it is, and redacted to the file of its day. */
export function createMainLog(terminal: ConsoleOutput, addBreadcrumb: DesktopReporter['addDesktopBreadcrumb']) {
  const files = createLogFileWriter(DESKTOP_LOG_MAX_FILE_BYTES)
  let writeToFile: ((level: LogLevel, args: unknown[]) => void) | null = null

  function write(level: LogLevel, args: unknown[]): void {
    attempt(() => terminal[level](...args))
    attempt(() => writeToFile?.(level, args))
  }

  function log(level: 'info' | 'warn' | 'error', scope: string, message: string, data?: LogData): void {
    const scopedMessage = `[${scope}] ${message}`
    write(level, data === undefined ? [scopedMessage] : [scopedMessage, data])
    attempt(() =>
      addBreadcrumb({ category: 'main.log', message: scopedMessage, level: BREADCRUMB_LEVELS[level], data }),
    )
  }

  const logMain: MainLogger = {
    info: (scope, message, data) => log('info', scope, message, data),
    warn: (scope, message, data) => log('warn', scope, message, data),
    error: (scope, message, data) => log('error', scope, message, data),
  }

  /** Opens the log's files. Resolves once expired ones are deleted, for which nobody needs to wait. */
  function initMainLogger(options: MainLoggerOptions): Promise<void> {
    const { nativeOs, now = () => new Date(), packageName = desktopIdentity.bundleId } = options
    let pruning = Promise.resolve()
    attempt(() => {
      const directory = resolveDesktopLogDirectory(nativeOs, options)
      const hints = options.hints ?? readRuntimeRedactionHints()
      writeToFile = (level, args) => {
        const date = now()
        const filePath = path.join(directory, buildDesktopDailyLogFileName(packageName, date))
        files.write(filePath, `${formatLineStart(level, date)}${formatLogRecord(args, hints)}\n`)
      }
      pruning = pruneExpiredDesktopLogs(directory, packageName, now())
      options.setLogFolder?.(directory)
    })
    attempt(() => {
      const target = options.console ?? console
      for (const [name, level] of Object.entries(CONSOLE_LEVELS)) {
        target[name as keyof ConsoleOutput] = (...args: unknown[]) => write(level, args)
      }
    })
    return pruning
  }

  return { logMain, initMainLogger, files }
}

// Standard output belongs to whoever started the application from a script, so the log is on the other stream.
const terminal = new Console({ stdout: process.stderr, stderr: process.stderr })
// `npm start` asks for warnings and errors only. The log file still gets everything.
if (process.env.TESSALOOM_QUIET === '1') Object.assign(terminal, { debug() {}, info() {} })
const mainLog = createMainLog(terminal, addDesktopBreadcrumb)
process.once('exit', mainLog.files.flushSync)
// An uncaught error ends the process without the event above.
process.on('uncaughtExceptionMonitor', mainLog.files.flushSync)

export const { logMain, initMainLogger } = mainLog
export const flushMainLog = mainLog.files.flushSync
/** Resolves once everything logged so far is in its file. */
export const settleMainLog = mainLog.files.settle
