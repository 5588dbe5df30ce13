import { sanitizeUrl } from '#renderer/markdown/syntax/sanitize-url'

/** Completes what was typed into a link address. Returns null when it is none, or one that could run script. */
export function toLinkHref(typed: string): string | null {
  const text = typed.trim()
  if (/^[a-z][a-z\d+-]*:(?!\d+(?:\/|$))|^tel:/i.test(text)) return URL.canParse(text) ? sanitizeUrl(text) : null
  if (/^[^\s@/]+@[^\s@/]+$/.test(text)) return `mailto:${text}`
  return /^[^\s/.]+[.:][^\s/]+(?:\/|$)/.test(text) && URL.canParse(`https://${text}`) ? `https://${text}` : null
}
