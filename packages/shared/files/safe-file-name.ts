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
