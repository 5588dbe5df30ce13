export const CHARACTER_REFERENCE = /&(?:#\d{1,8}|#x[\da-f]{1,8}|[a-z][a-z\d]{1,31});/i

const COMMON_NAMES = new Map(Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", copy: '©' }))
const ESCAPE_OR_REFERENCE = new RegExp(`\\\\[!-/:-@[-\`{-~]|${CHARACTER_REFERENCE.source}`, 'gi')

/** An unknown name stays as it is. */
function decodeReference(reference: string): string {
  const name = reference.slice(1, -1)
  if (name.startsWith('#')) {
    const codePoint = Number(`0${name.slice(1)}`)
    return codePoint > 0 && codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : '\uFFFD'
  }
  if (name.toLowerCase() === 'nbsp') return ' '
  const common = COMMON_NAMES.get(name)
  if (common !== undefined || typeof document === 'undefined') return common ?? reference
  // The browser knows the other two thousand names. The reference holds only letters and digits.
  const decoder = document.createElement('textarea')
  decoder.innerHTML = reference
  return decoder.value.length > 1 && decoder.value.endsWith(';') ? reference : decoder.value
}

/** Resolves backslash escapes and character references in one pass, so that nothing is decoded twice. */
export function decodeText(source: string): string {
  return source.replace(ESCAPE_OR_REFERENCE, (match) => (match[0] === '\\' ? match.slice(1) : decodeReference(match)))
}
