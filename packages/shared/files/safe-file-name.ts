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

/** For a text that is no path: the whole of "Review 12/26" counts. */
export function titleToFileName(title: string, fallback: string): string {
  return toSafeFileName(title.replace(/[/\\]/g, '_'), fallback)
}
