import { collapseWhitespace, stripMarkdownSummary } from './markdown-summary'

const MAX_DERIVED_LENGTH = 50

interface TitledNote {
  readonly title?: string | null
  readonly summary?: string | null
  readonly content?: string | null
}

/** The title, else the start of the note's text. Empty for a note that has neither. */
export function noteDisplayTitle({ title, summary, content }: TitledNote): string {
  return (
    collapseWhitespace(title ?? '') ||
    stripMarkdownSummary(summary ?? '', MAX_DERIVED_LENGTH) ||
    stripMarkdownSummary(content ?? '', MAX_DERIVED_LENGTH)
  )
}
