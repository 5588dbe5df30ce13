/**
 * Group 1 is the text before the "#", group 2 the tag name. "C#", "#1", URL fragments and character references are not
 * tags. Chinese has no spaces, so a tag may follow a Han character directly.
 */
export function createTagPattern(): RegExp {
  return /(^|[^\p{Script=Latin}\d&/#\\=])(?<!\]\()#(?=\d*[\p{L}_])([\p{L}\p{M}\p{N}]+(?:[_/-][\p{L}\p{M}\p{N}]+)*)/gu
}

const CODE = /```[\s\S]*?(?:```|$)|`[^`\n]*`/g

/** The names of the hashtags in a memo's text, outside its code. */
export function findHashtags(content: string): string[] {
  return [...content.replace(CODE, ' ').matchAll(createTagPattern())].map(([, , tag = '']) => tag)
}

/** The text with this tag as a plain word. */
export function removeHashtag(content: string, tag: string): string {
  const parts = content.split(new RegExp(`(${CODE.source})`))
  const isTag = (name: string) => name.toLowerCase() === tag.toLowerCase()
  const toWord = (whole: string, before: string, name: string) => (isTag(name) ? before + name : whole)
  return parts.map((part, index) => (index % 2 === 1 ? part : part.replace(createTagPattern(), toWord))).join('')
}
