/*
 * Finds device names and identifiers in log text and swaps them for placeholders, leaving the text
 * around them. `redactDeviceNames` runs its passes in a fixed order: JSON fields and identifiers
 * under a key, then names that follow a key or a phrase such as `using microphone`, and last an
 * owner's name before a known product. Later passes read the output of earlier ones, so their
 * patterns have to cope with placeholders already written.
 */
import { formatRedactedAudioDevice, formatRedactedDeviceUid, unquoteLogToken } from './device-placeholders'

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

const JSON_DEVICE_NAME = new RegExp(`("(?:${DEVICE_NAME_FIELDS})"\\s*:\\s*)"([^"]+)"`, 'g')
const JSON_DEVICE_UID = new RegExp(`("(?:${DEVICE_UID_FIELDS})"\\s*:\\s*)"([^"]+)"`, 'g')
/**
 * A JSON key has a quote between its name and the colon, so this pattern passes it by. Quoted
 * values are tried first because a bare one ends at the first blank.
 */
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

const NEXT_KEY = String.raw`[A-Za-z_]\w*\s*[=:]`
const IN_DATA = { first: '', excluded: String.raw`,;()[\]{}\r\n`, ends: String.raw`,;)\]}\r\n` }
/**
 * `first` refuses a key right after the phrase, so `using device id=7` stays as it is.
 */
const IN_SENTENCE = { first: `(?!${NEXT_KEY})`, excluded: String.raw`,;(\r\n`, ends: String.raw`,;\r\n` }

/**
 * What leads to a name, and the name, which runs up to the next key, bracket or separator. What stands between them is
 * taken as a whole: given back one by one, a long stretch of blanks would be searched again from each.
 */
function namesAfter(lead: string, { first, excluded, ends }: typeof IN_DATA): RegExp {
  // A name grows only until one of these follows: in `MacBook Pro Microphone rate=48000` it ends
  // before ` rate=`. The lookbehind lets only the first blank of a stretch count as an end.
  const end = `(?<=\\S)\\s+(?:${NEXT_KEY}|[([])|[${ends}]|$`
  const placeholder = '<device:(?:built-in|usb|bluetooth|virtual|phone|unknown)#[0-9a-f]{8}>'
  const delimited = `"[^"\\r\\n]{1,160}"|'[^'\\r\\n]{1,160}'|${placeholder}`
  // Log data is rendered with a blank before its closing brace.
  const name = `(?:${delimited})(?=${end}| })|[^${excluded}]{1,160}?(?=${end})`
  // The lookahead captures the gap and `\2` consumes it, which leaves nothing to backtrack into.
  // That number holds only while `lead` has no capturing group of its own.
  return new RegExp(`(${lead}(?=(\\s*[=:]?\\s*))\\2)${first}(${name})`, 'gi')
}

const DEVICE_NAMES = [
  namesAfter(
    String.raw`\b(?:${DEVICE_NAME_FIELDS}|(?:peripheral|bluetooth|device|audio\s+device)\s+name)(?=\s*[=:])`,
    IN_DATA,
  ),
  namesAfter(
    String.raw`\b(?:peripheral|bluetooth|ble|ring|audio|microphone|speaker)\b.{0,160}?\bname(?=\s*[=:])`,
    IN_DATA,
  ),
  namesAfter(
    [
      String.raw`\b(?:using|selected|selecting|default|discovered|found|tapping`,
      String.raw`|(?:connected|connecting|switching|switched)(?:\s+to)?|(?:disconnected|capturing)(?:\s+from)?)`,
      String.raw`\s+(?:(?:input|output|system|audio|ble|bluetooth)\s+)*`,
      String.raw`(?:device|microphone|mic|speaker|headphones?|headset|peripheral|ring)(?=[\s=:])`,
    ].join(''),
    IN_SENTENCE,
  ),
]

/**
 * The counted repeats take following words along: `Bob's iPhone is connected` becomes a single
 * placeholder.
 */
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
const POSSESSIVE_HARDWARE_PATTERN = new RegExp(`[^\\s"',;:()[\\]{}<>=]{1,48}(?:'s|’s|的)\\s*(?:${HARDWARE})`, 'g')

/** Replaces names and identifiers of audio and Bluetooth devices by stable pseudonyms. */
export function redactDeviceNames(text: string): string {
  // `_between` is already part of `lead`; adding it would double the gap.
  const redactName = (_: string, lead: string, _between: string, name: string) =>
    lead + formatRedactedAudioDevice(unquoteLogToken(name))
  // Possessives go last, so that a name under a key is replaced whole before a part of it can
  // match here.
  return DEVICE_NAMES.reduce((redacted, names) => redacted.replace(names, redactName), redactNamedFields(text)).replace(
    POSSESSIVE_HARDWARE_PATTERN,
    formatRedactedAudioDevice,
  )
}
