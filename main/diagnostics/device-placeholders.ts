import { createHash } from 'node:crypto'
import { categorizeAudioDeviceLabel } from '#shared/diagnostic-feedback/audio-device-category'

const WHOLE_DEVICE = /^<device:(?:built-in|usb|bluetooth|virtual|phone|unknown)#[0-9a-f]{8}>$/
const WHOLE_DEVICE_UID = /^<device-id#[0-9a-f]{8}>$/

/** The same text has the same pseudonym in every line and on every machine, so that reports can be compared. */
function createPseudonym(text: string): string {
  return createHash('sha256').update(text, 'utf8').digest('hex').slice(0, 8)
}

/** A placeholder for a device name: its category and a stable pseudonym. */
export function formatRedactedAudioDevice(label: string): string {
  const name = label.trim()
  if (WHOLE_DEVICE.test(name)) return name
  return `<device:${categorizeAudioDeviceLabel(name)}#${createPseudonym(name || 'empty')}>`
}

export function formatRedactedDeviceUid(value: string): string {
  const uid = value.trim()
  return WHOLE_DEVICE_UID.test(uid) ? uid : `<device-id#${createPseudonym(uid || 'empty')}>`
}

export function formatRedactedBluetoothName(name: string): string {
  return `<device:bluetooth#${createPseudonym(name)}>`
}

export function isDevicePlaceholder(text: string): boolean {
  return WHOLE_DEVICE.test(text) || WHOLE_DEVICE_UID.test(text)
}

export function unquoteLogToken(value: string): string {
  const quote = value[0]
  const isQuoted = value.length >= 2 && (quote === '"' || quote === "'") && value.endsWith(quote)
  return isQuoted ? value.slice(1, -1) : value
}
