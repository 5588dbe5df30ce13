import { scanDisplayMath, scanInlineMath } from '../syntax/scan-math'
import { splitCodeFenceSegments } from './code-fences'
import type { MarkdownExtension } from './document-tree'

/** An inline formula travels as inline code that begins with this. */
export const INLINE_MATH_PREFIX = 'math://'

export const mathBlockExtension: MarkdownExtension = {
  name: 'math-block',
  parseBlock(lines, index, consume) {
    const formula = scanDisplayMath(lines, index)
    if (formula === null) return undefined
    consume(formula.end - index)
    const properties = { latex: formula.latex }
    return { type: 'component', name: 'math', tagName: 'math-block', attributes: {}, properties, children: [] }
  },
}

const OTHER_INLINE_FORMS = /\\\(((?:[^\\\n]|\\[^()\n]){1,2000})\\\)|\$\$([^$\n`]{1,2000})\$\$/y

export const inlineMathExtension: MarkdownExtension = {
  name: 'math-inline',
  parseInline(text, index) {
    // Models write prices like this, so that they are not taken for formulas.
    if (text.startsWith('\\$', index)) return { node: { type: 'text', value: '$' }, end: index + 2 }
    const formula = scanInlineMath(text, index) ?? scanOtherForms(text, index)
    if (formula === null) return undefined
    return { node: { type: 'inlineCode', value: INLINE_MATH_PREFIX + formula.latex }, end: formula.end }
  },
}

function scanOtherForms(text: string, index: number): { latex: string; end: number } | null {
  OTHER_INLINE_FORMS.lastIndex = index
  const match = OTHER_INLINE_FORMS.exec(text)
  const latex = (match?.[1] ?? match?.[2])?.trim()
  return latex ? { latex, end: OTHER_INLINE_FORMS.lastIndex } : null
}

function convertOutsideFences(markdown: string, convert: (text: string) => string): string {
  return splitCodeFenceSegments(markdown)
    .map(({ fence, text }) => (fence ? text : convert(text)))
    .join('\n')
}

/** Models also write display formulas as `\[ … \]`. Outside code these become `$$` formulas. */
export function normalizeDisplayMath(markdown: string): string {
  if (!markdown.includes('\\[')) return markdown
  const convert = (text: string) =>
    text.replace(/^([ \t]*)\\[[\]][ \t]*$/gm, '$1$$$$').replace(/^([ \t]*)\\\[ (.+) \\\]$/gm, '$1$$$$$2$$$$')
  return convertOutsideFences(markdown, convert)
}

const CODE_OR_INLINE_FORMULA = /(`+)[^`](?:[\s\S]*?[^`])?\1(?!`)|\\\(((?:[^\\\n]|\\[^()\n]){1,2000})\\\)/g

/** The text for notes, where every formula stands between dollar signs. */
export function toDollarMath(markdown: string): string {
  const convert = (text: string) =>
    text.replace(CODE_OR_INLINE_FORMULA, (match, _, latex?: string) => (latex ? `$${latex.trim()}$` : match))
  return convertOutsideFences(normalizeDisplayMath(markdown), convert)
}
