import { formatRedactedAudioDevice, formatRedactedDeviceUid, unquoteLogToken } from './device-placeholders'
import { type NameBounds, replaceValues, scanNameEnd } from './log-value-scanner'

const DEVICE_NAME_FIELDS = [
  'device_name',
  'deviceName',
  'audio_device',
  'audioDevice',
  'input_device',
  'inputDevice',
  'output_device',
  'outputDevice',
  'microphone_name',
  'microphoneName',
  'speaker_name',
  'speakerName',
  'bluetooth_name',
  'bluetoothName',
  'ring_name',
  'ringName',
  'peripheral_name',
  'peripheralName',
  'device_label',
  'deviceLabel',
  'hotspot_name',
  'hotspotName',
].join('|')
const DEVICE_UID_FIELDS = 'device_uid|deviceUid|bluetooth_id|bluetoothId|peripheral_id|peripheralId'

const redactName = (value: string) => formatRedactedAudioDevice(unquoteLogToken(value))

const JSON_DEVICE_NAME = new RegExp(`("(?:${DEVICE_NAME_FIELDS})"\\s*:\\s*)"([^"]+)"`, 'g')
const JSON_DEVICE_UID = new RegExp(`("(?:${DEVICE_UID_FIELDS})"\\s*:\\s*)"([^"]+)"`, 'g')
const DEVICE_UID = new RegExp(
  `(\\b(?:${DEVICE_UID_FIELDS})\\s*[=:]\\s*)("[^"\\r\\n]{1,160}"|'[^'\\r\\n]{1,160}'|<device-id#[0-9a-f]{8}>|[^\\s,;)\\]}]{1,160})`,
  'gi',
)

function redactNamedFields(text: string): string {
  return text
    .replace(JSON_DEVICE_NAME, (_, key: string, name: string) => `${key}"${formatRedactedAudioDevice(name)}"`)
    .replace(JSON_DEVICE_UID, (_, key: string, uid: string) => `${key}"${formatRedactedDeviceUid(uid)}"`)
    .replace(DEVICE_UID, (_, key: string, uid: string) => key + formatRedactedDeviceUid(unquoteLogToken(uid)))
}

const VALUE_BOUNDS: NameBounds = { ends: ',;)]}\r\n', excluded: ',;()[]{}\r\n' }

const DEVICE_NAME = new RegExp(
  `\\b(?:${DEVICE_NAME_FIELDS}|(?:peripheral|bluetooth|device|audio\\s+device)\\s+name)\\s*[=:]\\s*`,
  'gi',
)

const NAME_FIELD = /\bname\s*[=:]\s*/gi
const HARDWARE_WORD = /\b(?:peripheral|bluetooth|ble|ring|audio|microphone|speaker)\b/gi
const MAX_HARDWARE_WORD_DISTANCE = 160
const HARDWARE_WINDOW = MAX_HARDWARE_WORD_DISTANCE + 'peripheral'.length + 1

/** Whether the same line has a word for hardware shortly before `nameStart`, and not before `earliest`. */
function followsHardwareWord(text: string, nameStart: number, earliest: number): boolean {
  const windowStart = Math.max(0, nameStart - HARDWARE_WINDOW)
  const window = text.slice(windowStart, nameStart)
  const lineStart = window.search(/[^\r\n\u2028\u2029]*$/)
  for (const word of window.matchAll(HARDWARE_WORD)) {
    const wordStart = windowStart + word.index
    const distance = nameStart - wordStart - word[0].length
    if (word.index >= lineStart && wordStart >= earliest && distance <= MAX_HARDWARE_WORD_DISTANCE) return true
  }
  return false
}

const scanValueEnd = (text: string, start: number) => scanNameEnd(text, start, VALUE_BOUNDS)

function scanHardwareNameEnd(text: string, start: number, nameStart: number, copiedTo: number): number {
  return followsHardwareWord(text, nameStart, copiedTo) ? scanValueEnd(text, start) : -1
}

const DEVICE_AFTER_VERB = new RegExp(
  [
    String.raw`\b(?:using|selected|selecting|default|discovered|found|tapping`,
    String.raw`|(?:connected|connecting|switching|switched)(?:\s+to)?|(?:disconnected|capturing)(?:\s+from)?)`,
    String.raw`\s+(?:(?:input|output|system|audio|ble|bluetooth)\s+)*`,
    String.raw`(?:device|microphone|mic|speaker|headphones?|headset|peripheral|ring)(?:\s*[:=]\s*|\s+)`,
  ].join(''),
  'gi',
)
const KEY_AND_VALUE = /[A-Za-z_]\w*\s*[=:]/y
const SENTENCE_BOUNDS: NameBounds = { ends: ',;\r\n', excluded: ',;(\r\n' }

function scanNameAfterVerbEnd(text: string, start: number): number {
  KEY_AND_VALUE.lastIndex = start
  return KEY_AND_VALUE.test(text) ? -1 : scanNameEnd(text, start, SENTENCE_BOUNDS)
}

const HARDWARE = [
  String.raw`AirPods(?:\s+(?:Pro|Max|\d+|Gen\s*\d+)){0,3}`,
  'EarPods',
  String.raw`(?:Beats|Galaxy\s+Buds|Buds|iPad)(?:\s+[A-Za-z0-9]+){0,4}`,
  String.raw`iPhone(?:\s+[A-Za-z0-9]+){0,4}(?:\s+(?:Microphone|麦克风))?`,
  String.raw`MacBook(?:\s*(?:Pro|Air)){0,2}(?:\s+(?:Microphone|Speakers|麦克风|扬声器))?`,
  String.raw`iMac(?:\s+(?:Microphone|Speakers))?`,
  String.raw`HomePod(?:\s+mini)?`,
  String.raw`手机(?:\s*麦克风)?`,
  'Hotspot|个人热点|耳机|麦克风|音箱|戒指|Corvelle|Ring',
].join('|')
const OWNED_HARDWARE = new RegExp(`(?:'s|’s|的)\\s*(?:${HARDWARE})`, 'g')
const OWNER_CHARACTER = `[^\\s"',;:()[\\]{}<>=]`
const LAST_OWNER_CHARACTERS = new RegExp(`${OWNER_CHARACTER}*$`)
const MAX_OWNER_LENGTH = 48
const POSSESSIVE_HARDWARE_PATTERN = new RegExp(
  `${OWNER_CHARACTER}{1,${MAX_OWNER_LENGTH}}(?:'s|’s|的)\\s*(?:${HARDWARE})`,
  'y',
)

/** Replaces phrases such as "Bob's AirPods Pro", found from the possessive back to the owner's name. */
function redactOwnedHardware(text: string): string {
  let redacted = ''
  let copiedTo = 0
  OWNED_HARDWARE.lastIndex = 0
  for (let match = OWNED_HARDWARE.exec(text); match !== null; match = OWNED_HARDWARE.exec(text)) {
    const before = text.slice(Math.max(copiedTo, match.index - MAX_OWNER_LENGTH - 1), match.index)
    const start = match.index - before.length + before.search(LAST_OWNER_CHARACTERS)
    POSSESSIVE_HARDWARE_PATTERN.lastIndex = start
    if (match.index - start > MAX_OWNER_LENGTH || !POSSESSIVE_HARDWARE_PATTERN.test(text)) {
      OWNED_HARDWARE.lastIndex = match.index + 1
      continue
    }
    const end = POSSESSIVE_HARDWARE_PATTERN.lastIndex
    redacted += text.slice(copiedTo, start) + formatRedactedAudioDevice(text.slice(start, end))
    copiedTo = end
    OWNED_HARDWARE.lastIndex = end
  }
  return copiedTo === 0 ? text : redacted + text.slice(copiedTo)
}

/** Replaces names and identifiers of audio and Bluetooth devices by stable pseudonyms. */
export function redactDeviceNames(text: string): string {
  let redacted = redactNamedFields(text)
  redacted = replaceValues(redacted, DEVICE_NAME, scanValueEnd, redactName)
  redacted = replaceValues(redacted, NAME_FIELD, scanHardwareNameEnd, redactName)
  redacted = replaceValues(redacted, DEVICE_AFTER_VERB, scanNameAfterVerbEnd, redactName)
  return redactOwnedHardware(redacted)
}
