export const CITATION_HREF = '#cite:'

const CODE_MATH_OR_MARKERS =
  /```[\s\S]*?(?:```|$)|`[^`\n]*`|\$\$[\s\S]*?\$\$|\$\S[^$\n]*?\S\$|((?:\[\d{1,3}\])+)(?![(:])/g

/** Turns markers such as "[1][2]" that name known sources into one link, which is drawn as pills. */
export function linkCitations(markdown: string, sources: readonly { index: number }[]): string {
  if (sources.length === 0) return markdown
  return markdown.replace(CODE_MATH_OR_MARKERS, (match, markers: string | undefined) => {
    const indexes = markers?.match(/\d+/g)?.map(Number)
    if (!indexes?.every((cited) => sources.some(({ index }) => index === cited))) return match
    // The hair space keeps an exclamation mark before it from making an image of it.
    return `\u200a[${indexes}](${CITATION_HREF}${indexes})`
  })
}
