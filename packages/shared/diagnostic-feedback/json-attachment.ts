import { scrubDeep } from './scrub-deep'
import { cloneDiagnosticSnapshotTree, PROBE_SCRUB_MAX_DEPTH } from './snapshot-tree'
import { sliceUtf8Prefix, utf8ByteLength } from './utf8-text'

/** Files hold whole trees of probe values, with a list and a record around them. */
export const ATTACHMENT_SCRUB_DEPTH = PROBE_SCRUB_MAX_DEPTH + 2
const DEFAULT_MAX_ATTACHMENT_BYTES = 256 * 1024
const ATTACHMENT_TRUNCATION_SUFFIX = '…[truncated]'

export interface PayloadAttachment {
  readonly filename: string
  readonly data: string
}

/** Cuts a text to a budget in UTF-8 and marks the cut. */
export function truncateAttachment(text: string, maxBytes?: number): string {
  const budget = Number.isFinite(maxBytes) ? Math.floor(maxBytes as number) : DEFAULT_MAX_ATTACHMENT_BYTES
  if (budget <= 0) return ''
  if (utf8ByteLength(text) <= budget) return text
  const prefixBudget = budget - utf8ByteLength(ATTACHMENT_TRUNCATION_SUFFIX)
  if (prefixBudget <= 0) return sliceUtf8Prefix(ATTACHMENT_TRUNCATION_SUFFIX, budget)
  return sliceUtf8Prefix(text, prefixBudget) + ATTACHMENT_TRUNCATION_SUFFIX
}

/** Makes the file that travels with a report, or null when there is nothing to send. */
export function buildPayloadAttachment(
  payload: unknown,
  options: { filename: string; maxBytes?: number },
): PayloadAttachment | null {
  let text: string | undefined
  try {
    text = typeof payload === 'string' ? payload : JSON.stringify(payload, null, 1)
  } catch {
    // What is not JSON data (a cycle, a big integer) is left out, and the report goes without it.
  }
  return text ? { filename: options.filename, data: truncateAttachment(text, options.maxBytes) } : null
}

/** A scrubbed JSON file that stays whole: null when it does not fit the budget. */
export function sanitizeJsonAttachment(value: unknown, filename: string, maxBytes: number): PayloadAttachment | null {
  const data = JSON.stringify(cloneDiagnosticSnapshotTree(scrubDeep(value, ATTACHMENT_SCRUB_DEPTH)))
  return utf8ByteLength(data) > maxBytes ? null : { filename, data }
}
