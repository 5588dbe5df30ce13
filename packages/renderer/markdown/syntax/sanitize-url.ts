const UNSAFE_SCHEME = /^(?:[a-z]*script|data|blob|file|filesystem|about|view-source):/i
const INLINE_IMAGE = /^data:image\/[a-z+.-]+[;,]/i

/** Returns the destination, or null when it could run script or read local files. */
export function sanitizeUrl(destination: string): string | null {
  // Browsers skip control characters and white space when they read a scheme.
  return UNSAFE_SCHEME.test(destination.replace(/[\p{Cc}\p{Cf}\s]/gu, '')) ? null : destination
}

/** An image element runs no script, so it may also carry its picture as data. */
export function sanitizeImageUrl(source: string): string | null {
  return INLINE_IMAGE.test(source) ? source : sanitizeUrl(source)
}
