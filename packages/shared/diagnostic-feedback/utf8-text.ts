const encoder = new TextEncoder()
const decoder = new TextDecoder('utf-8', { ignoreBOM: true })

const UNPAIRED_SURROGATE = /[\uD800-\uDBFF](?![\uDC00-\uDFFF])|(?<![\uD800-\uDBFF])[\uDC00-\uDFFF]/g

/** Removes every half of a surrogate pair that stands without the other half. */
export function stripUnpairedSurrogates(text: string): string {
  return text.replace(UNPAIRED_SURROGATE, '')
}

export function utf8ByteLength(text: string): number {
  return encoder.encode(text).length
}

const isContinuationByte = (byte: number | undefined) => byte !== undefined && (byte & 0b1100_0000) === 0b1000_0000

/** The longest beginning of the text that fits the budget in UTF-8; no character is split. */
export function sliceUtf8Prefix(text: string, maxBytes: number): string {
  if (maxBytes <= 0) return ''
  const wellFormed = stripUnpairedSurrogates(text)
  const bytes = encoder.encode(wellFormed)
  if (bytes.length <= maxBytes) return wellFormed
  let end = Math.floor(maxBytes)
  while (end > 0 && isContinuationByte(bytes[end])) end -= 1
  return decoder.decode(bytes.subarray(0, end))
}

/** The longest end of the text that fits the budget in UTF-8; no character is split. */
export function sliceUtf8Tail(text: string, maxBytes: number): string {
  if (maxBytes <= 0) return ''
  const wellFormed = stripUnpairedSurrogates(text)
  const bytes = encoder.encode(wellFormed)
  if (bytes.length <= maxBytes) return wellFormed
  let start = bytes.length - Math.floor(maxBytes)
  while (isContinuationByte(bytes[start])) start += 1
  return decoder.decode(bytes.subarray(start))
}
