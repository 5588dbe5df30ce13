import { formatWithOptions } from 'node:util'
import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'
import { scrubDeepWith } from '#shared/diagnostic-feedback/scrub-deep'
import { redactDesktopLogText } from './redact-log-text'

const LOG_DATA_DEPTH = 5

// One line for each record, with every level that scrubbing leaves.
const FORMAT = { depth: LOG_DATA_DEPTH, breakLength: Number.POSITIVE_INFINITY, compact: true }

/**
 * Formats and redacts the arguments of a log call. Strings inside data are redacted before formatting, while their line
 * breaks and quotes are unescaped; the whole text is redacted again afterwards, when each value is next to its key.
 */
export function formatLogRecord(args: readonly unknown[], hints: RedactionHints): string {
  const redact = (text: string) => redactDesktopLogText(text, hints)
  const scrubbed = args.map((arg) => (typeof arg === 'string' ? arg : scrubDeepWith(arg, LOG_DATA_DEPTH, redact)))
  return redact(formatWithOptions(FORMAT, ...scrubbed))
}
