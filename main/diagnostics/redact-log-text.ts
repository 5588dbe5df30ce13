import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'
import { scrubString } from '#shared/diagnostic-feedback/scrub-string'
import { formatRedactedBluetoothName, isDevicePlaceholder } from './device-placeholders'
import { redactDeviceNames } from './redact-device-names'

const RING_BLE_MARK = '[Ring BLE]'
const LINE_BREAKS = /([\r\n\u2028\u2029]+)/
const UUID = /\b[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}\b/gi
const NON_ASCII = /[\u0080-\uffff]+/g
const QUOTED = /"([^"]+)"/g
// Any standalone twelve-digit number is redacted too, but not the digits after a decimal point.
const BARE_HARDWARE_ADDRESS = /(?<![0-9A-Za-z-]|\d\.)[0-9A-Fa-f]{12}(?![0-9A-Za-z-])/g

const redactUuids = (text: string) => text.replace(UUID, '[REDACTED_UUID]')
const redactNonAscii = (text: string) => text.replace(NON_ASCII, formatRedactedBluetoothName)

/** Bluetooth data about nearby rings may belong to other people, whatever it looks like. */
function redactRingBleLines(text: string): string {
  if (!text.includes(RING_BLE_MARK)) return text
  return text
    .split(LINE_BREAKS)
    .map((line) => (line.includes(RING_BLE_MARK) ? redactNonAscii(redactUuids(line)) : line))
    .join('')
}

/** Redacts one text of the log: names of devices and people, machines, folders, tokens and addresses. */
export function redactDesktopLogText(text: string, hints?: RedactionHints): string {
  const scrubbed = scrubString(redactRingBleLines(redactDeviceNames(text)), hints)
  return scrubbed.replace(BARE_HARDWARE_ADDRESS, '[REDACTED_MAC]')
}

/** Redacts a message of the ring's Bluetooth worker, of which only plain words and numbers stay. */
export function redactRingBleLogMessage(text: string, hints?: RedactionHints): string {
  const unquoted = redactUuids(redactDesktopLogText(text, hints)).replace(QUOTED, (_, content: string) =>
    isDevicePlaceholder(content) ? content : formatRedactedBluetoothName(content),
  )
  return redactNonAscii(unquoted)
}
