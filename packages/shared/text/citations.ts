const CODE_MATH_OR_MARKERS =
  /```[\s\S]*?(?:```|$)|`[^`\n]*`|\$\$[\s\S]*?\$\$|\$\S[^$\n]*?\S\$|((?:\[\d{1,3}(?:, ?\d{1,3})*\])+)(?![(:])/g

export type Sources = readonly { readonly index: number }[]

/** Replaces markers such as "[1][2]" or "[1, 2]" that name known sources. */
export function replaceCitations(
  markdown: string,
  sources: Sources,
  write: (indexes: readonly number[]) => string,
): string {
  if (sources.length === 0) return markdown
  return markdown.replace(CODE_MATH_OR_MARKERS, (match, markers: string | undefined) => {
    const indexes = markers?.match(/\d+/g)?.map(Number)
    if (!indexes?.every((cited) => sources.some(({ index }) => index === cited))) return match
    return write(indexes)
  })
}

/** For where the markers would point nowhere, such as another program. */
export function removeCitations(markdown: string, sources: Sources): string {
  return replaceCitations(markdown, sources, () => '\0').replace(/ ?\0/g, '')
}
