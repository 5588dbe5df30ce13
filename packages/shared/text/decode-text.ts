const BYTE_ORDER_MARKS = [
  { encoding: 'utf-8', mark: [0xef, 0xbb, 0xbf] },
  { encoding: 'utf-16le', mark: [0xff, 0xfe] },
  { encoding: 'utf-16be', mark: [0xfe, 0xff] },
]

/**
 * Almost any text can be read in the East Asian encodings, but a Western one comes out as rare characters. So each pattern
 * has a first group for everyday characters, and a rest for all others. A second byte that could be a Western letter
 * counts only before another character of two bytes.
 */
const MULTIBYTE = {
  // With a damaged place, such as where a long log was cut.
  'utf-8': /([\xc2-\xdf][\x80-\xbf]|[\xe0-\xef][\x80-\xbf]{2}|[\xf0-\xf4][\x80-\xbf]{3})|[\x80-\xff]/g,
  gb18030: /([\xa1-\xa3\xb0-\xd7][\xa1-\xfe])|[\x81-\xfe][\x40-\xfe]|[\x80-\xff]/g,
  big5: /([\xa1-\xc6](?:[\xa1-\xfe]|[\x40-\x7e](?=[\x80-\xff]|$)))|[\x81-\xfe][\x40-\xfe]|[\x80-\xff]/g,
  shift_jis:
    /([\x81-\x83][\x40-\xfc]|[\x88-\x97](?:[\x80-\xfc]|[\x40-\x7e](?=[\x80-\xff]|$)))|[\x81-\x9f\xe0-\xfc][\x40-\xfc]|[\x80-\xff]/g,
}
const SAMPLE_BYTES = 64 * 1024
/** The bytes from 0x80 in Windows-1252. Node 20 reads them as control characters, so a price loses its "€". */
const WINDOWS_MARKS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ'

/** Goes by the byte-order mark. Without one, what is not UTF-8 is East Asian where that is plausible, and else Western. */
export function decodeText(bytes: Uint8Array): string {
  const marked = BYTE_ORDER_MARKS.find(({ mark }) => mark.every((byte, index) => bytes[index] === byte))
  if (marked !== undefined) return new TextDecoder(marked.encoding).decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    const text = new TextDecoder(guessOldEncoding(bytes.subarray(0, SAMPLE_BYTES))).decode(bytes)
    return text.replace(/[\x80-\x9f]/g, (mark) => WINDOWS_MARKS.charAt(mark.charCodeAt(0) - 0x80))
  }
}

function guessOldEncoding(bytes: Uint8Array): string {
  // One character for each byte. The decoder "latin1" is Windows-1252, which maps some bytes elsewhere.
  const sample = Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')
  let best = { encoding: 'windows-1252', share: 0.5 }
  for (const [encoding, pattern] of Object.entries(MULTIBYTE)) {
    const characters = [...sample.matchAll(pattern)]
    const share = characters.filter(([, common]) => common !== undefined).length / characters.length
    if (share > best.share) best = { encoding, share }
  }
  return best.encoding
}
