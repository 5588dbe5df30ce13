import { utf8ByteLength } from '../diagnostic-feedback/utf8-text'

/** Must begin with a lower-case "c": the detour name of a rename relies on that. */
export const DEFAULT_VOICE_INPUT_RING_NAME = 'corvelle'
export const MAX_VOICE_INPUT_RING_NAME_UTF8_BYTES = 20

export type RingNameValidation =
  { readonly valid: true; readonly name: string } | { readonly valid: false; readonly error: 'empty' | 'too_long' }

/** Trims the name before measuring it. */
export function validateVoiceInputRingName(rawName: string): RingNameValidation {
  const name = rawName.trim()
  if (name === '') return { valid: false, error: 'empty' }
  if (utf8ByteLength(name) > MAX_VOICE_INPUT_RING_NAME_UTF8_BYTES) return { valid: false, error: 'too_long' }
  return { valid: true, name }
}

export function isValidDistinctRingNamePair(first: string, second: string): boolean {
  return first !== second && validateVoiceInputRingName(first).valid && validateVoiceInputRingName(second).valid
}

export interface ScanNameContext {
  /** The name that the ring should have now. */
  readonly expectedName?: string | null
  /** The name that the ring had before. */
  readonly cachedName?: string | null
}

/**
 * After a rename, macOS may report a ring as "Cached name [Advertised name]". A ring's own name may contain brackets
 * too, so the text is unwrapped only when it cannot be mistaken for one.
 */
export function unwrapCoreBluetoothScanName(scannedName: string, context: ScanNameContext = {}): string {
  const name = scannedName.trim()
  if (!name.endsWith(']')) return name
  const expected = context.expectedName?.trim() ?? ''
  const cached = context.cachedName?.trim() ?? ''
  if (expected !== '' && carriesExpectedName(name, expected, cached)) return expected

  if (cached !== '' && name.startsWith(`${cached} [`)) {
    const advertised = name.slice(cached.length + 2, -1)
    if (isValidDistinctRingNamePair(cached, advertised)) return advertised
  }

  const split = name.indexOf(' [')
  if (split < 0) return name
  const first = name.slice(0, split)
  const second = name.slice(split + 2, -1)
  const isComposite =
    utf8ByteLength(name) > MAX_VOICE_INPUT_RING_NAME_UTF8_BYTES || first === DEFAULT_VOICE_INPUT_RING_NAME
  return isComposite && isValidDistinctRingNamePair(first, second) ? second : name
}

function carriesExpectedName(name: string, expected: string, cached: string): boolean {
  const ending = ` [${expected}]`
  if (name === expected || (cached !== '' && name === cached + ending)) return true
  return name.endsWith(ending) && isValidDistinctRingNamePair(name.slice(0, -ending.length), expected)
}
