/*
 * Turns the text of a failed update install into one of a fixed set of kinds, and passes the
 * failure on to the log and the reporter. The two functions do not call each other: the updater
 * classifies first and hands the kind to the report. Both outputs carry the same redacted and
 * shortened message.
 */
import type { MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'
import type { UpdaterSnapshot } from '#shared/ipc/updater'

const MAX_MESSAGE_LENGTH = 300

/** What the updater's messages have in common; the first match decides. */
const PATTERNS = [
  { pattern: /read[- ]?only|erofs/i, kind: 'read-only-volume' },
  { pattern: /translocat/i, kind: 'translocated' },
  { pattern: /code\s*sign|signature/i, kind: 'signature-invalid' },
  { pattern: /no update/i, kind: 'no-update' },
] as const

export type FallbackFailureKind = 'window-close-failed' | 'native-error' | 'native-throw'
export type InstallFailureKind = (typeof PATTERNS)[number]['kind'] | FallbackFailureKind

/**
 * The wording wins over the fallback: "EROFS: cannot write" gives 'read-only-volume' whichever
 * fallback is passed, while "Something else" gives the fallback itself.
 */
export function classifyUpdaterInstallFailure(message: string, fallback: FallbackFailureKind): InstallFailureKind {
  return PATTERNS.find(({ pattern }) => pattern.test(message))?.kind ?? fallback
}

/**
 * A code may be a number or a string, so it is turned into text. Zero is kept as "0"; only null
 * and undefined count as no code.
 */
const readCode = (error: unknown) =>
  error instanceof Error && 'code' in error && error.code !== undefined && error.code !== null
    ? String(error.code)
    : undefined

export interface InstallFailureReportOptions {
  readonly log: MainLogger
  readonly reporter: Pick<DesktopReporter, 'reportDesktopWarning'>
  readonly os: string
  redact(text: string): string
}

export function reportUpdaterInstallFailure(
  { log, reporter, os, redact }: InstallFailureReportOptions,
  kind: InstallFailureKind,
  error: unknown,
  { currentVersion, availableVersion, lastError }: UpdaterSnapshot,
): void {
  // An Error gives its message and a string stands for itself. Anything else falls back to the
  // snapshot's last error, then to the kind, so there is always a text to redact.
  const raw = error instanceof Error ? error.message : typeof error === 'string' ? error : (lastError ?? kind)
  // Redacted first, since a name or token that is cut in two would no longer be recognised.
  const message = redact(raw).slice(0, MAX_MESSAGE_LENGTH)
  const errorName = error instanceof Error ? error.name : undefined
  const errorCode = readCode(error)

  log.warn('updater', 'Update install failed', {
    kind,
    currentVersion,
    availableVersion,
    errorName,
    errorCode,
    message,
  })
  // The key holds the kind and not the message, so paths and versions in the text do not change
  // it.
  reporter.reportDesktopWarning('Desktop update install failed', {
    kind: 'updater',
    key: ['install', kind],
    tags: { updater_stage: 'install', failure_kind: kind },
    extra: {
      currentVersion: currentVersion ?? null,
      availableVersion: availableVersion ?? null,
      errorName: errorName ?? null,
      errorCode: errorCode ?? null,
      errorMessage: message,
      platform: os,
    },
  })
}
