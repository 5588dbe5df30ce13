/*
 * Pins down what redaction replaces and what it leaves, by comparing whole texts with the digits
 * of the pseudonyms blanked out. Beyond the table of cases, it checks that a device keeps one
 * pseudonym, that a ring worker's message is reduced further, and that huge repetitive or random
 * input is still handled.
 */
import { expect, test } from 'vitest'
import { redactDesktopLogText, redactRingBleLogMessage } from './redact-log-text'

/** Pseudonyms are written as "#" in the expected texts. */
const hidePseudonyms = (text: string) => text.replace(/#[0-9a-f]{8}/g, '#')

// The unchanged texts mark the limits: here a UUID is hidden only in a line with the `[Ring BLE]`
// mark, and twelve digits stay after a decimal point, as does a number of thirteen.
test.each([
  ["deviceName='Bob's AirPods' rate=48000", 'deviceName=<device:bluetooth#> rate=48000'],
  ['deviceName=MacBook Pro Microphone rate=48000', 'deviceName=<device:built-in#> rate=48000'],
  [
    '{"device_label": "USB Mic", "device_uid":"AB:1"}',
    '{"device_label": "<device:usb#>", "device_uid":"<device-id#>"}',
  ],
  ["{ rate: 1, deviceName: 'Headset (Anna Schmidt)' }", '{ rate: 1, deviceName: <device:unknown#> }'],
  ['device_uid: ABC-123', 'device_uid: <device-id#>'],
  ['peripheral id=3 name=Studio Mic', 'peripheral id=3 name=<device:unknown#>'],
  ['file id=3 name=Studio Mic', 'file id=3 name=Studio Mic'],
  ['Switching to input device: AirPods Pro (2ch)', 'Switching to input device: <device:bluetooth#> (2ch)'],
  ['using device id=7', 'using device id=7'],
  ["found ring {Ann's 'blue' } Corvelle}", 'found ring <device:unknown#>'],
  ["Connected to Bob's MacBook Pro Microphone", 'Connected to <device:built-in#>'],
  ["Bob's iPhone is connected", '<device:phone#>'],
  ['打开小明的耳机。', '<device:unknown#>。'],
  ['[Ring BLE] [info] scan found 戒指', '[Ring BLE] [info] scan found <device:bluetooth#>'],
  ['[Ring BLE] 8f14e45f-ceea-467a-9af1-0123456789ab\n戒指', '[Ring BLE] [REDACTED_UUID]\n戒指'],
  ['8f14e45f-ceea-467a-9af1-0123456789ab', '8f14e45f-ceea-467a-9af1-0123456789ab'],
  ['took 157.123456789012 ms', 'took 157.123456789012 ms'],
  ['serial a483e70c1f92, at 1798266180873', 'serial [REDACTED_MAC], at 1798266180873'],
])('%s', (text, redacted) => {
  expect(hidePseudonyms(redactDesktopLogText(text))).toBe(redacted)
})

test('a device has one pseudonym, also after a second redaction', () => {
  // The first name is found by its key, the second by the phrase before it. Both must cut out the
  // same text to get the same pseudonym.
  const redacted = redactDesktopLogText("deviceName=Bob's AirPods, using microphone Bob's AirPods")
  expect(new Set(redacted.match(/<[^>]+>/g)).size).toBe(1)
  expect(redactDesktopLogText(redacted)).toBe(redacted)
})

test('keeps only plain words of a Bluetooth message', () => {
  const message = 'found "Corvelle 7" 戒指 8f14e45f-ceea-467a-9af1-0123456789ab ring_name="Bob"'
  expect(hidePseudonyms(redactRingBleLogMessage(message))).toBe(
    'found <device:bluetooth#> <device:bluetooth#> [REDACTED_UUID] ring_name=<device:unknown#>',
  )
})

test.each(['device_name=a ', "'s AirPods ", '的', 'using device ', 'name=', '\\"'])('a megabyte of %j', (part) => {
  // `repeat` drops the fraction of the count. Such repetition is the hard case for a pattern that
  // searches again from each position, as its time grows with the square of the length.
  const text = part.repeat(2 ** 20 / part.length)
  // The identifier on the last line shows that the end of the text was still reached.
  expect(redactDesktopLogText(`${text}\ndevice_uid=1`)).toMatch(/\ndevice_uid=<device-id#\w{8}>$/)
})

test('handles random bytes', () => {
  // The fixed start gives the same bytes on each run. The products stay below 2^53 and so exact,
  // and the array keeps the lowest eight bits.
  let state = 1
  const bytes = Uint8Array.from({ length: 2 ** 20 }, () => {
    state = (state * 48_271) % 2_147_483_647
    return state
  })
  for (const encoding of ['latin1', 'utf8', 'utf16le'] as const) {
    expect(redactDesktopLogText(`${Buffer.from(bytes).toString(encoding)} /home/eve/x`)).not.toContain('eve')
  }
})
