const CRC32_POLYNOMIAL = 0xedb88320

/** A byte count, offset or time: a whole number from 0 to 2^53 - 1. */
export function isCount(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0
}

/** Whether the half-open range lies within the first `length` bytes. */
export function isValidRange(start: number, end: number, length: number): boolean {
  return isCount(start) && isCount(end) && start <= end && end <= length
}

/** Continues a CRC-32; takes and returns the value before the final inversion. */
export function crc32Update(running: number, bytes: Uint8Array, start = 0, end = bytes.length): number {
  let crc = running
  for (const byte of bytes.subarray(start, end)) {
    crc ^= byte
    for (let bit = 0; bit < 8; bit += 1) crc = (crc >>> 1) ^ (CRC32_POLYNOMIAL & -(crc & 1))
  }
  return crc >>> 0
}

export function crc32(bytes: Uint8Array, start = 0, end = bytes.length): number {
  return ~crc32Update(0xffffffff, bytes, start, end) >>> 0
}

export function encodeUtf8(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text)
}

/** Returns null unless the range is valid and holds strict UTF-8. */
export function decodeUtf8(bytes: Uint8Array, start = 0, end = bytes.length): string | null {
  if (!isValidRange(start, end, bytes.length)) return null
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes.subarray(start, end))
  } catch {
    return null
  }
}

export function matchesAscii(bytes: Uint8Array, offset: number, text: string): boolean {
  return encodeUtf8(text).every((byte, index) => bytes[offset + index] === byte)
}

export function writeAscii(bytes: Uint8Array, offset: number, text: string): void {
  bytes.set(encodeUtf8(text), offset)
}

export function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
}

/** A buffer that holds exactly these bytes: their own if they fill it, otherwise a copy. */
export function toExactBuffer(bytes: Uint8Array): ArrayBuffer {
  const { buffer } = bytes
  return buffer instanceof ArrayBuffer && bytes.length === buffer.byteLength ? buffer : new Uint8Array(bytes).buffer
}
