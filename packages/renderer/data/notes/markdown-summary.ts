/*
 * Cuts the code fences out of Markdown, parses the rest into a tree and joins the tree's words
 * into one short line.
 */
import type { MemoNode } from '#renderer/editor/memo-markdown/memo-document'
import { readMemo } from '#renderer/editor/memo-markdown/read-memo'
import { splitCodeFenceSegments } from '#renderer/markdown/dialect/code-fences'
import { shortenText } from '#shared/text/cut-text'

export function collapseWhitespace(text: string): string {
  return text.replace(/\s+/g, ' ').trim()
}

/**
 * Marks split a word into several text nodes, so a paragraph joins its children without a space:
 * `un**real**` gives `unreal`. Other containers add one to keep blocks apart.
 */
function wordsOf({ type = '', text, attrs, content = [] }: MemoNode): string {
  if (type === 'hardBreak') return ' '
  if (type.endsWith('Math')) return attrs?.latex
  return text ?? content.map(wordsOf).join(type === 'paragraph' || type === 'heading' ? '' : ' ')
}

/** Markdown as one line of plain text without pictures and code blocks, cut after `maxLength` UTF-16 units. */
export function stripMarkdownSummary(markdown: string, maxLength: number): string {
  const prose = splitCodeFenceSegments(markdown).flatMap(({ fence, text }) => (fence ? [] : text))
  return shortenText(collapseWhitespace(wordsOf(readMemo(prose.join('\n')))), maxLength)
}
