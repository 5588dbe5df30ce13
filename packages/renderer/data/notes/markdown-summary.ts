import { decodeText } from '#renderer/editor/memo-markdown/character-references'
import { isFormula } from '#renderer/markdown/syntax/scan-math'
import { shortenText } from '#shared/text/cut-text'

/** In this order: links would otherwise swallow images, emphasis the bullets, and quotes the sign of “| > 20 kg |”. */
const REDUCTIONS: readonly (readonly [RegExp, string])[] = [
  [/!\[[^\]]*\]\([^)]*\)/g, ' '],
  [/\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/^#{1,6}\s+/gm, ''],
  [/^\s*[-*+]\s+(?:\[[ xX]\]\s+)?/gm, ''],
  [/^\s*\d+\.\s+/gm, ''],
  [/^\s*>\s?/gm, ''],
  [/(?:^|\|)(?:[ \t]*:?-+:?[ \t]*\|)+/gm, ' '],
  // The bar comes first: a look back from every character takes seconds in a long paragraph.
  [/(?<!\\)\|(?<=^[ \t]*\|.*)/gm, ' '],
  [/(?<!\\)(\*{1,3}|~~)(?=\S)([^*~\r\n]+)(?<=\S)(?<!\\)\1/g, '$2'],
  [/(?<![\\\p{L}\p{N}_])(_{1,3})(?=\S)([^\r\n]+?)(?<=\S)(?<!\\)\1(?![\p{L}\p{N}_])/gu, '$2'],
  [/(?<![\\\w])\+\+(\S[^\r\n]*?)\+\+/g, '$1'],
  [/(?<!\\)<br ?\/?>/gi, ' '],
  [/(?<!\\)<\/?(?:strong|b|em|i|s|del|u)>/gi, ''],
]

export function collapseWhitespace(text: string): string {
  return text.replace(/\s+/g, ' ').trim()
}

/** Without its blocks, and with what is in a line as text that means nothing else. */
const reduceCode = (markdown: string) =>
  markdown
    .replace(/```[\s\S]*?```/g, ' ')
    .replace(/(?<!\\)`([^`]*)`/g, (_, code: string) => code.replace(/[!-/:-@[-`{-~]/g, '\\$&'))

const FORMULA = /(?<!\\)(\$\$?)(?=\S|\n)([^$]+)(?<=\S|\n)(?<!\\)\1(?!\d)/g

const reduceFormulas = (markdown: string) =>
  markdown.replace(FORMULA, (match, sign: string, latex: string, start: number) => {
    const isInline = !latex.includes('\n') && isFormula(latex, markdown[start - 1], markdown[start + match.length])
    return sign === '$$' || isInline ? latex : match
  })

/** Markdown as one line of plain text, cut after `maxLength` UTF-16 units. */
export function stripMarkdownSummary(markdown: string, maxLength: number): string {
  const plain = reduceFormulas(reduceCode(markdown))
  const reduced = REDUCTIONS.reduce((rest, [pattern, kept]) => rest.replace(pattern, kept), plain)
  return shortenText(collapseWhitespace(decodeText(reduced)), maxLength)
}
