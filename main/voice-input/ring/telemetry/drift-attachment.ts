/*
 * Turns an unexpected reply into a small JSON attachment that shows its structure but hides
 * personal values. The payload first goes through the shared scrubbing, then is rebuilt node by
 * node under stricter rules for rings, and is finally cut to a size limit. Depth and member limits
 * keep the rebuilt tree small before that last step.
 */
import { buildPayloadAttachment, type PayloadAttachment } from '#shared/diagnostic-feedback/json-attachment'
import { isPlainRecord } from '#shared/diagnostic-feedback/plain-record'
import { MAX_DEPTH_MARKER, scrubDeep } from '#shared/diagnostic-feedback/scrub-deep'
import { scrubString } from '#shared/diagnostic-feedback/scrub-string'
import { normalizeKeyName, REDACTED } from '#shared/diagnostic-feedback/sensitive-names'

/**
 * Allows up to 64 characters before `.json`, starting with a letter or digit. Slashes are
 * excluded, so a name cannot contain a path.
 */
export const SAFE_ATTACHMENT_FILENAME_PATTERN = /^[a-z0-9][a-z0-9._-]{0,63}\.json$/

const RING_SCHEMA_DRIFT_ATTACHMENT_FILENAME = 'ring-schema-drift.json'
const RING_DRIFT_ATTACHMENT_MAX_BYTES = 20 * 1024
const MAX_DEPTH = 5
const MAX_MEMBERS = 32
/**
 * Accepts one short token without spaces. The brackets are included so that markers such as
 * `[REDACTED_UUID]` pass the check that follows the replacements.
 */
const SAFE_DRIFT_SCALAR_TEXT_PATTERN = /^[\w.:[\]-]{1,64}$/

/**
 * Keys are looked up in normalized form, so `ring_sn` is found as `ringsn`. New entries must be
 * lower case and without separators.
 */
const RING_SENSITIVE_DRIFT_KEYS = new Set(
  [
    'sn mac macaddress ringsn cachedsn bluetoothid lastbluetoothid systemuuid peripheralid deviceid',
    'name ringname bluetoothname devicename appname displayname ownerdisplayname nickname',
    'email uid userid useruid owneruid filepath path downloadurl url releasenotes',
    'message msg desc detail error audiobytes pcm raw rawpreview preview body responsebody',
  ].flatMap((names) => names.split(' ')),
)

const USER_PATH = /(?:\/Users\/|\/home\/|\/private\/var\/|\/var\/folders\/|[A-Za-z]:\\Users\\)[^\s"',;)]*/g
const UUID = /[0-9a-f]{8}(?:[-_][0-9a-f]{4}){3}[-_][0-9a-f]{12}/gi
const SEPARATED_MAC = /[0-9a-f]{2}(?:[:_-][0-9a-f]{2}){5}/gi
/**
 * The lookarounds demand exactly twelve hex digits, so part of a longer hash is not taken for an
 * address.
 */
const BARE_MAC = /(?<![0-9a-f])[0-9a-f]{12}(?![0-9a-f])/gi

function sanitizeRingTelemetryText(text: string): string {
  // UUIDs go first, or their last group would be taken for a MAC address.
  return scrubString(text)
    .replace(USER_PATH, '[REDACTED_PATH]')
    .replace(UUID, '[REDACTED_UUID]')
    .replace(SEPARATED_MAC, '[REDACTED_MAC]')
    .replace(BARE_MAC, '[REDACTED_MAC]')
}

function scrubDriftText(text: string): string {
  const scrubbed = sanitizeRingTelemetryText(text).trim()
  // 'two words' contains a space and becomes `[REDACTED_TEXT:len=9]`. The length is that of the
  // text before scrubbing.
  return scrubbed === '' || SAFE_DRIFT_SCALAR_TEXT_PATTERN.test(scrubbed)
    ? scrubbed
    : `[REDACTED_TEXT:len=${text.length}]`
}

function scrubRingDriftNode(node: unknown, depth: number): unknown {
  // The root has depth 5 and each level down costs one. Under a key of the root, four nested
  // arrays survive and the fifth becomes the marker.
  if (depth <= 0) return MAX_DEPTH_MARKER
  if (node == null) return null
  if (typeof node === 'boolean' || Number.isFinite(node)) return node
  if (typeof node === 'string') return scrubDriftText(node)
  if (Array.isArray(node)) return node.slice(0, MAX_MEMBERS).map((item) => scrubRingDriftNode(item, depth - 1))
  // NaN, infinities and bigints also end here, since none of the checks above accepts them.
  if (typeof node !== 'object' || !isPlainRecord(node)) return '[Unserializable]'
  return Object.fromEntries(
    Object.entries(node)
      .slice(0, MAX_MEMBERS)
      .map(([key, value]) => [
        SAFE_DRIFT_SCALAR_TEXT_PATTERN.test(key) ? sanitizeRingTelemetryText(key) : '[REDACTED_KEY]',
        RING_SENSITIVE_DRIFT_KEYS.has(normalizeKeyName(key)) ? REDACTED : scrubRingDriftNode(value, depth - 1),
      ]),
  )
}

/** Shows the shape and plain values of an unexpected backend reply, without names, ids, URLs or messages. */
export function buildRingDriftPayloadAttachment(payload: unknown, filename = ''): PayloadAttachment | null {
  return buildPayloadAttachment(scrubRingDriftNode(scrubDeep(payload), MAX_DEPTH), {
    filename: SAFE_ATTACHMENT_FILENAME_PATTERN.test(filename) ? filename : RING_SCHEMA_DRIFT_ATTACHMENT_FILENAME,
    maxBytes: RING_DRIFT_ATTACHMENT_MAX_BYTES,
  })
}
