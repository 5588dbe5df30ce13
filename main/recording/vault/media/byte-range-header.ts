import type { ByteRange } from '#shared/recording-domain/storage/pcm-geometry'

/** Reads a Range header with a single range. Returns it half-open, or null when it cannot be satisfied. */
export function parseByteRangeHeader(header: string, byteLength: number): ByteRange | null {
  const [, first = '', last = ''] = /^bytes=\s*(\d*)-(\d*)$/i.exec(header.trim()) ?? []
  if (!Number.isSafeInteger(Number(first)) || !Number.isSafeInteger(Number(last))) return null
  // Without a first position, the second number counts from the end.
  const start = first === '' ? Math.max(0, byteLength - Number(last)) : Number(first)
  const end = first === '' || last === '' ? byteLength : Math.min(Number(last) + 1, byteLength)
  return start < end ? { start, end } : null
}
