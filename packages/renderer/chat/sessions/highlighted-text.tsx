export interface HighlightSegment {
  readonly text: string
  readonly isMatch: boolean
  readonly start: number
}

/** Matches the keyword literally, in any case. */
export function createHighlightPattern(keyword: string): RegExp | undefined {
  return keyword === '' ? undefined : new RegExp(keyword.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'gi')
}

export function splitHighlightSegments(text: string, pattern: RegExp): HighlightSegment[] {
  const segments: HighlightSegment[] = []
  let start = 0
  for (const { 0: match, index } of text.matchAll(pattern)) {
    if (index > start) segments.push({ text: text.slice(start, index), isMatch: false, start })
    segments.push({ text: match, isMatch: true, start: index })
    start = index + match.length
  }
  if (start < text.length || text === '') segments.push({ text: text.slice(start), isMatch: false, start })
  return segments
}

export function HighlightedText({ text, pattern }: { text: string; pattern?: RegExp }) {
  if (pattern === undefined) return text
  return splitHighlightSegments(text, pattern).map((segment) =>
    segment.isMatch ? (
      <mark key={segment.start} className="bg-transparent font-semibold text-brand-text">
        {segment.text}
      </mark>
    ) : (
      segment.text
    ),
  )
}
