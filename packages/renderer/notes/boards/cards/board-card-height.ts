import { collapseWhitespace } from '#renderer/data/notes/markdown-summary'
import type { NoteRecord } from '#shared/backend-api/notes'
import { type BoardCardViewModel, buildBoardCardViewModel } from './board-card-view-model'

// In pixels. `BoardCard` renders its blocks at these heights.
const PADDING = 24
const DEFAULT_CONTENT_WIDTH = 236
const META_ROW = 17
const BLOCK_GAP = 10
const DIVIDER = 1
const MEDIA = 8 + 80
const FOLDER_ROW = 18
const TAGS_ROW = 15

/** `charactersPerLine` holds at the default content width. */
const TITLE = { lineHeight: 20, maxLines: 3, charactersPerLine: 14 }
const SUMMARY = { lineHeight: 17, maxLines: 4, charactersPerLine: 18 }

type EstimatedCard = Pick<BoardCardViewModel, 'displayTitle' | 'summaryText' | 'mediaUrls' | 'folderName' | 'tags'>

/** Arithmetic only, so that thousands of cards can be placed before any of them renders. */
export function estimateBoardCardHeight(
  card: EstimatedCard,
  { cardWidthPx = 0, contentWidthPx = 0 }: { cardWidthPx?: number; contentWidthPx?: number } = {},
): number {
  const usable = [contentWidthPx, cardWidthPx - PADDING].find((width) => Number.isFinite(width) && width > 0)
  const width = usable ?? DEFAULT_CONTENT_WIDTH
  let height = PADDING + META_ROW + BLOCK_GAP + textHeight(card.summaryText, SUMMARY, width)
  if (card.displayTitle) height += textHeight(card.displayTitle, TITLE, width) + BLOCK_GAP + DIVIDER + BLOCK_GAP
  if (card.mediaUrls.length > 0) height += MEDIA
  if (card.folderName) height += BLOCK_GAP + FOLDER_ROW
  else if (card.tags.length > 0) height += BLOCK_GAP + TAGS_ROW
  return height
}

export function estimateNoteCardHeight(note: NoteRecord, cardWidthPx: number): number {
  return estimateBoardCardHeight(buildBoardCardViewModel(note), { cardWidthPx })
}

function textHeight(text: string, { lineHeight, maxLines, charactersPerLine }: typeof TITLE, width: number): number {
  const perLine = Math.max(1, Math.floor((charactersPerLine * width) / DEFAULT_CONTENT_WIDTH))
  return lineHeight * Math.min(maxLines, Math.max(1, Math.ceil(collapseWhitespace(text).length / perLine)))
}
