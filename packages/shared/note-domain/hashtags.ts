/** The second is what East Asian input methods write. */
export const TAG_SIGN = /[#＃]/

/**
 * Group 1 is the text before the "#", group 2 the tag name. "C#", "#1", URL fragments, character references and colours
 * such as "#E0B040" and "#fff" are not tags, but "#FA2026" with its year is one. Chinese has no spaces, so a tag may follow
 * a Han character directly.
 */
export function createTagPattern(): RegExp {
  return /(^|[^\p{Script=Latin}\d&/#＃\\=])(?<!\]\()[#＃](?!(?:(?=[A-Fa-f]*\d)(?![A-Fa-f]{2}20\d\d)[\dA-Fa-f]{6}|[Ff]{3}|[Ff]{6})(?![_/-]?[\p{L}\p{M}\p{N}]))(?=\p{Nd}*[\p{L}_])([\p{L}\p{M}\p{N}]+(?:[_/-][\p{L}\p{M}\p{N}]+)*)/gu
}

const CODE = /```[\s\S]*?(?:```|$)|`[^`\n]*`/g

/** The names of the hashtags in a memo's text, outside its code. */
export function findHashtags(content: string): string[] {
  return [...content.replace(CODE, ' ').matchAll(createTagPattern())].map(([, , tag = '']) => tag)
}

const nameOf = (tag: string) => tag.replace(/^\s*[#＃]+/, '').trim()

/** Tags are the same if they differ only in case, surrounding space or a leading "#". */
export const comparableTag = (tag: string) => nameOf(tag).toLowerCase()

/** Trims the tags, removes a leading "#" and keeps the first spelling of each. */
export function mergeTagLists(...lists: readonly (readonly string[] | null | undefined)[]): string[] {
  const tags = new Map<string, string>()
  for (const entry of lists.flatMap((list) => list ?? [])) {
    const key = comparableTag(entry)
    if (key !== '' && !tags.has(key)) tags.set(key, nameOf(entry))
  }
  return [...tags.values()]
}

/** The text with this tag as a plain word. */
export function removeHashtag(content: string, tag: string): string {
  const parts = content.split(new RegExp(`(${CODE.source})`))
  const toWord = (whole: string, before: string, name: string) =>
    comparableTag(name) === comparableTag(tag) ? before + name : whole
  return parts.map((part, index) => (index % 2 === 1 ? part : part.replace(createTagPattern(), toWord))).join('')
}
