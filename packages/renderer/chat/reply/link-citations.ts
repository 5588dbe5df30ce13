import { replaceCitations, type Sources } from '#shared/text/citations'

export const CITATION_HREF = '#cite:'

/** Turns markers into links, which are drawn as pills. */
export function linkCitations(markdown: string, sources: Sources): string {
  // The hair space keeps an exclamation mark before it from making an image of it.
  return replaceCitations(markdown, sources, (indexes) => `\u200a[${indexes}](${CITATION_HREF}${indexes})`)
}
