import { BARE_URL } from '../syntax/bare-url'
import { type LinkTarget, normalizeLabel, runLength } from '../syntax/block-lines'
import { sanitizeImageUrl, sanitizeUrl } from '../syntax/sanitize-url'
import {
  createScanBudget,
  type ScanBudget,
  scanCodeSpanEnd,
  scanLinkTarget,
  scanUntil,
} from '../syntax/scan-link-target'
import type { DocumentOptions, InlineNode } from './document-tree'
import { findClosingBracket, findClosingDelimiter } from './find-closers'

const MAX_DEPTH = 16
const ESCAPABLE = '\\`*_[]{}()#+-.!|~<>'
const SPECIAL_CHARACTER = /[\\`![*_~<$]/g
const LINE_BREAK = /<br ?\/?>/iy
const HTML_TAG = /^<\/?[a-z][a-z\d-]*(?:\s[^<>]*)?\/?>$/i

export interface InlineContext extends ScanBudget {
  depth: number
}

export function createInlineContext(textLength: number): InlineContext {
  return { ...createScanBudget(textLength), depth: 0 }
}

interface Parse {
  readonly text: string
  readonly options: DocumentOptions
  readonly context: InlineContext
}

/** What a rule found: nodes and the offset after them, or the number of characters that stay text. */
type Match = { nodes: InlineNode[]; end: number } | number

export function parseInline(
  text: string,
  options: DocumentOptions,
  context = createInlineContext(text.length),
): InlineNode[] {
  const nodes: InlineNode[] = []
  if (context.depth >= MAX_DEPTH) return text === '' ? nodes : [{ type: 'text', value: text }]

  context.depth += 1
  const parse = { text, options, context }
  let textStart = 0
  let index = 0
  for (;;) {
    SPECIAL_CHARACTER.lastIndex = index
    if (!SPECIAL_CHARACTER.test(text)) break
    index = SPECIAL_CHARACTER.lastIndex - 1
    const match = matchAt(parse, index)
    if (typeof match === 'number') {
      index += match
      continue
    }
    append(nodes, { type: 'text', value: text.slice(textStart, index) })
    for (const node of match.nodes) append(nodes, node)
    textStart = index = match.end
  }
  append(nodes, { type: 'text', value: text.slice(textStart) })
  context.depth -= 1
  return nodes.flatMap(linkBareUrls)
}

function linkBareUrls(node: InlineNode): InlineNode | InlineNode[] {
  if (node.type !== 'text' || !node.value.includes('://')) return node
  return node.value.split(BARE_URL).flatMap((value, index): InlineNode | InlineNode[] => {
    const text = { type: 'text', value } as const
    if (index % 2 === 1) return { type: 'link', href: value, children: [text] }
    return value === '' ? [] : text
  })
}

function append(nodes: InlineNode[], node: InlineNode): void {
  const last = nodes.at(-1)
  if (node.type === 'text' && last?.type === 'text') last.value += node.value
  else if (node.type !== 'text' || node.value !== '') nodes.push(node)
}

function matchAt(parse: Parse, index: number): Match {
  const { text, context } = parse
  // Once no search can succeed, a run of openers is text as a whole.
  if (context.scans <= 0 && '*_['.includes(text.charAt(index))) return runLength(text, index)
  switch (text[index]) {
    case '\\':
      return matchExtension(parse, index) ?? matchEscape(text, index)
    case '$':
      return matchExtension(parse, index) ?? 1
    case '`':
      return matchCode(parse, index)
    case '!':
      return text[index + 1] === '[' ? matchImage(parse, index) : 1
    case '[':
      return matchFootnoteReference(parse, index) ?? matchLink(parse, index)
    case '~':
      return matchStrike(parse, index)
    case '<':
      return matchHtml(parse, index)
    default:
      return matchEmphasis(parse, index)
  }
}

function matchExtension({ text, options }: Parse, index: number): Match | undefined {
  for (const extension of options.extensions ?? []) {
    const found = extension.parseInline?.(text, index)
    if (found !== undefined) return { nodes: [found.node], end: found.end }
  }
  return undefined
}

function matchEscape(text: string, index: number): Match {
  const next = text[index + 1]
  if (next === '\n') return { nodes: [{ type: 'break' }], end: index + 2 }
  return next !== undefined && ESCAPABLE.includes(next) ? { nodes: [{ type: 'text', value: next }], end: index + 2 } : 1
}

function matchCode({ text, context }: Parse, index: number): Match {
  const length = runLength(text, index)
  const closer = scanCodeSpanEnd(text, index + length, length, context)
  if (closer < 0) return length
  const value = text
    .slice(index + length, closer)
    .replace(/\s+/g, ' ')
    .trim()
  return { nodes: [{ type: 'inlineCode', value }], end: closer + length }
}

function matchEmphasis(parse: Parse, index: number): Match {
  const { text, options, context } = parse
  if (text.startsWith('***', index)) {
    const closer = findClosingDelimiter(text, index, 3, context)
    if (closer >= 0) {
      const children = parseInline(text.slice(index + 1, closer + 2), options, context)
      return { nodes: [{ type: 'emphasis', children }], end: closer + 3 }
    }
  }
  return text[index + 1] === text[index] ? matchSpan(parse, index, 2, 'strong') : matchSpan(parse, index, 1, 'emphasis')
}

function matchStrike(parse: Parse, index: number): Match {
  const length = runLength(parse.text, index)
  return length >= 3 ? length : matchSpan(parse, index, length, 'strike')
}

function matchSpan(
  { text, options, context }: Parse,
  index: number,
  length: number,
  type: 'strong' | 'emphasis' | 'strike',
): Match {
  const closer = findClosingDelimiter(text, index, length, context)
  if (closer < 0) return length
  const children = parseInline(text.slice(index + length, closer), options, context)
  return { nodes: [{ type, children }], end: closer + length }
}

function matchHtml({ text, options, context }: Parse, index: number): Match {
  LINE_BREAK.lastIndex = index
  // In a cell of a table there is no other way to write one.
  if (LINE_BREAK.test(text)) return { nodes: [{ type: 'break' }], end: LINE_BREAK.lastIndex }
  const end = options.allowHtml ? scanUntil(text, index, context, (character) => character === '>') + 1 : 0
  const value = end > 0 ? text.slice(index, end) : ''
  return HTML_TAG.test(value) ? { nodes: [{ type: 'inlineHtml', value }], end } : 1
}

function matchFootnoteReference({ text, options, context }: Parse, index: number): Match | undefined {
  const { footnotes, footnoteOrder, footnoteCounts } = options
  if (text[index + 1] !== '^' || footnoteOrder === undefined) return undefined
  const closer = scanUntil(text, index, context, (character) => character === ']')
  const key = closer < 0 ? '' : normalizeLabel(text.slice(index + 2, closer))
  const footnote = footnotes?.get(key)
  if (closer < 0 || footnote === undefined) return undefined

  const number = footnoteOrder.get(key) ?? footnoteOrder.size + 1
  const count = (footnoteCounts?.get(key) ?? 0) + 1
  footnoteOrder.set(key, number)
  footnoteCounts?.set(key, count)
  const node: InlineNode = {
    type: 'footnoteReference',
    id: footnote.id,
    number,
    ...(count > 1 && { referenceIndex: count }),
  }
  return { nodes: [node], end: closer + 1 }
}

const removeEscapes = (text: string) => text.replace(/\\([!-/:-@[-`{-~])/g, '$1')

/** `[label](destination)`, `[label][reference]` or `[reference]`. */
function scanLink(
  { text, options, context }: Parse,
  index: number,
): (LinkTarget & { label: string; end: number }) | null {
  const labelEnd = findClosingBracket(text, index, context)
  if (labelEnd < 0) return null
  const label = text.slice(index + 1, labelEnd)
  const target = scanLinkTarget(text, labelEnd + 1, context)
  if (target !== null) {
    return {
      label,
      href: removeEscapes(target.href),
      title: target.title && removeEscapes(target.title),
      end: target.end,
    }
  }
  if (options.references === undefined) return null
  const keyEnd = text[labelEnd + 1] === '[' ? findClosingBracket(text, labelEnd + 1, context) : -1
  const key = (keyEnd < 0 ? '' : text.slice(labelEnd + 2, keyEnd)) || label
  const reference = options.references.get(normalizeLabel(key))
  return reference === undefined ? null : { label, ...reference, end: Math.max(labelEnd, keyEnd) + 1 }
}

function matchLink(parse: Parse, index: number): Match {
  const link = scanLink(parse, index)
  if (link === null) return 1
  const { title, end } = link
  const children = withoutLinks(parseInline(link.label, parse.options, parse.context))
  const href = sanitizeUrl(link.href)
  return { nodes: href === null ? children : [{ type: 'link', href, ...(title && { title }), children }], end }
}

/** A link cannot hold another link. */
function withoutLinks(nodes: readonly InlineNode[]): InlineNode[] {
  return nodes.flatMap((node) => {
    if (!('children' in node)) return node
    const children = withoutLinks(node.children)
    return node.type === 'link' ? children : { ...node, children }
  })
}

function matchImage(parse: Parse, index: number): Match {
  const link = scanLink(parse, index + 1)
  if (link === null) return 1
  const { title, end } = link
  const alt = toPlainText(parseInline(link.label, {}, parse.context))
  return {
    nodes: [{ type: 'image', src: sanitizeImageUrl(link.href) || undefined, alt, ...(title && { title }) }],
    end,
  }
}

export function toPlainText(nodes: readonly InlineNode[]): string {
  return nodes
    .map((node) => {
      if ('children' in node) return toPlainText(node.children)
      if (node.type === 'image') return node.alt
      if (node.type === 'break') return ' '
      return 'value' in node ? node.value : ''
    })
    .join('')
}
