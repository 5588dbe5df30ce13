export const CITATION_HREF = '#cite:'

const CODE_MATH_OR_MARKERS =
  /```[\s\S]*?(?:```|$)|`[^`\n]*`|\$\$[\s\S]*?\$\$|\$\S[^$\n]*?\S\$|((?:\[\d{1,3}(?:, ?\d{1,3})*\])+)(?![(:])/g

type Sources = readonly { readonly index: number }[]

/** Replaces markers such as "[1][2]" or "[1, 2]" that name known sources. */
function replaceCitations(markdown: string, sources: Sources, write: (indexes: readonly number[]) => string): string {
  if (sources.length === 0) return markdown
  return markdown.replace(CODE_MATH_OR_MARKERS, (match, markers: string | undefined) => {
    const indexes = markers?.match(/\d+/g)?.map(Number)
    if (!indexes?.every((cited) => sources.some(({ index }) => index === cited))) return match
    return write(indexes)
  })
}

/** Turns markers into links, which are drawn as pills. */
export function linkCitations(markdown: string, sources: Sources): string {
  // The hair space keeps an exclamation mark before it from making an image of it.
  return replaceCitations(markdown, sources, (indexes) => `\u200a[${indexes}](${CITATION_HREF}${indexes})`)
}

/** The text for another program, where the markers would point nowhere. */
export function removeCitations(markdown: string, sources: Sources): string {
  return replaceCitations(markdown, sources, () => '\0').replace(/ ?\0/g, '')
}
