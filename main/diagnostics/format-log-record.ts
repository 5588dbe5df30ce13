import { formatWithOptions } from 'node:util'
import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'
import { scrubDeepWith } from '#shared/diagnostic-feedback/scrub-deep'
import { redactDesktopLogText } from './redact-log-text'

const LOG_DATA_DEPTH = 5

// One line for each record, with every level that scrubbing leaves.
const FORMAT = { depth: LOG_DATA_DEPTH, breakLength: Number.POSITIVE_INFINITY, compact: true }

/**
 * Renders the arguments of a log call as one text from which everything private is taken out. Texts inside of data are
 * redacted before they are rendered, while their line breaks and quotes still are what they were; the whole text is
 * redacted afterwards, when each value stands beside its key.
 */
export function formatLogRecord(args: readonly unknown[], hints: RedactionHints): string {
  const redact = (text: string) => redactDesktopLogText(text, hints)
  const scrubbed = args.map((arg) => (typeof arg === 'string' ? arg : scrubDeepWith(arg, LOG_DATA_DEPTH, redact)))
  return redact(formatWithOptions(FORMAT, ...scrubbed))
}
