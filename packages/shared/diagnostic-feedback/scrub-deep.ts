import type { RedactionHints } from './identity-hints'
import { describeUnserializable, isPlainRecord } from './plain-record'
import { createRepeatGuard, type RepeatGuard } from './repeat-guard'
import { scrubString } from './scrub-string'
import { normalizeKeyName, REDACTED, SENSITIVE_KEY_NAMES } from './sensitive-names'

export const MAX_DEPTH_MARKER = '[MaxDepth]'
const DEFAULT_SCRUB_DEPTH = 8

export type ScrubText = (text: string) => string

function scrubValue(value: unknown, depth: number, scrubText: ScrubText, mayCopy: RepeatGuard): unknown {
  if (depth <= 0) return MAX_DEPTH_MARKER
  if (typeof value === 'string') return scrubText(value)
  if (typeof value !== 'object' || value === null) return value
  const scrubMember = (member: unknown) => scrubValue(member, depth - 1, scrubText, mayCopy)
  if (Array.isArray(value)) return mayCopy(value, value.length) ? value.map(scrubMember) : MAX_DEPTH_MARKER
  if (!isPlainRecord(value)) return describeUnserializable(value)

  const keys = Object.keys(value)
  if (!mayCopy(value, keys.length)) return MAX_DEPTH_MARKER
  return Object.fromEntries(
    keys.map((key) => [key, SENSITIVE_KEY_NAMES.has(normalizeKeyName(key)) ? REDACTED : scrubMember(value[key])]),
  )
}

/** Copies a value: private keys are blanked, and every text goes through `scrubText`. */
export function scrubDeepWith(value: unknown, depth: number, scrubText: ScrubText): unknown {
  return scrubValue(value, depth, scrubText, createRepeatGuard())
}

/** As above, with the general rules and those for the hints given. */
export function scrubDeep(value: unknown, depth = DEFAULT_SCRUB_DEPTH, hints?: RedactionHints): unknown {
  return scrubDeepWith(value, depth, (text) => scrubString(text, hints))
}
