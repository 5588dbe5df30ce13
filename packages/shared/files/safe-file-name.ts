import { cutText } from '../text/cut-text'

/** The last part of a path, without the characters that a file system refuses. */
export function toSafeFileName(name: string, fallback: string): string {
  const lastPart = name.trim().split(/[/\\]/).filter(Boolean).at(-1) ?? ''
  const safe = lastPart
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to remove
    .replace(/[\u0000-\u001f\u007f]/g, '')
    .replace(/[<>:"|?*]/g, '_')
    .trim()
  // "." and ".." name folders.
  return /^\.{0,2}$/.test(safe) ? fallback : safe
}

/** In UTF-16 units. File systems have room for 255 bytes, and a Chinese character takes three. */
const MAX_TITLE_LENGTH = 80

/** For texts that are no paths: the whole of "Review 12/26" counts. The second one stands in for the first. */
export function titleToFileName(title: string, fallback: string): string {
  const toName = (text: string) => toSafeFileName(cutText(text.trim(), MAX_TITLE_LENGTH).replace(/[/\\]/g, '_'), '')
  return toName(title) || toName(fallback)
}
