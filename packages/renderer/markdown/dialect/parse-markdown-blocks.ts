import * as m from '#renderer/messages/markdown'
import { assertNever } from '#shared/state/assert-never'
import { isBlank, splitLines } from '../syntax/block-lines'
import { type BlockGrammar, type ScannedBlock, scanBlocks } from '../syntax/scan-blocks'
import { parseCodeFenceInfo } from './code-fences'
import { collectDefinitions, createSlugger } from './collect-definitions'
import type { BlockNode, DocumentOptions, FootnoteItem, ParseOptions, RootNode } from './document-tree'
import { createInlineContext, parseInline, toPlainText } from './parse-inline'

const CALLOUT_MARKER = /^\[!([a-z]+)\][ \t]*([^\n]*)\n?/i
const CALLOUT_TITLES = new Map([
  ['note', m.markdownCalloutNote],
  ['tip', m.markdownCalloutTip],
  ['important', m.markdownCalloutImportant],
  ['warning', m.markdownCalloutWarning],
  ['caution', m.markdownCalloutCaution],
])
const HTML_BLOCK =
  /^ {0,3}<(?:!--|\/?(?:div|p|table|details|summary|section|figure|pre|ul|ol|dl|blockquote|h[1-6])(?:[\s/>]|$))/i

/** Parses untrusted markdown. It never throws, and its work is linear in the length of the text. */
export function parseMarkdownBlocks(markdown: string, options: ParseOptions = {}): RootNode {
  const source = splitLines(markdown.replace(/^\uFEFF/, ''))
  const frontmatterEnd = options.frontmatter !== false && source[0] === '---' ? source.indexOf('---', 1) : -1
  const { lines, references, footnotes } = collectDefinitions(source.slice(frontmatterEnd + 1))
  const footnoteOrder = new Map<string, number>()
  const parseLines = createBlockParser(markdown.length, {
    ...options,
    ...(references.size > 0 && { references }),
    ...(footnotes.size > 0 && { footnotes, footnoteOrder, footnoteCounts: new Map() }),
  })

  const children = parseLines(lines)
  const items: FootnoteItem[] = []
  // A footnote may refer to another one. The loop also visits the entries that this adds.
  for (const [key, number] of footnoteOrder) {
    const footnote = footnotes.get(key)
    if (footnote) items.push({ id: footnote.id, number, children: parseLines(footnote.content.split('\n')) })
  }
  if (items.length > 0) children.push({ type: 'footnotes', items })

  const root: RootNode = { type: 'root', children }
  if (frontmatterEnd > 0) root.frontmatter = source.slice(1, frontmatterEnd).join('\n')
  return (options.extensions ?? []).reduce(
    (last, extension) => extension.transformDocument?.(last, options) ?? last,
    root,
  )
}

function createGrammar({ extensions = [], allowHtml }: ParseOptions): BlockGrammar<BlockNode> {
  return {
    classicForms: false,
    scanCustom(lines, index) {
      let end = index + 1
      const consume = (count: number) => {
        end = Math.min(lines.length, index + Math.max(1, count))
      }
      for (const extension of extensions) {
        const node = extension.parseBlock?.(lines, index, consume)
        if (node !== undefined) return { node, end }
      }
      if (!allowHtml || !HTML_BLOCK.test(lines[index] ?? '')) return null
      while (!isBlank(lines[end] ?? '')) end += 1
      return { node: { type: 'html', value: lines.slice(index, end).join('\n') }, end }
    },
  }
}

function createBlockParser(textLength: number, options: DocumentOptions): (lines: string[]) => BlockNode[] {
  const grammar = createGrammar(options)
  const context = createInlineContext(textLength)
  const nextHeadingId = createSlugger('section')
  const inline = (text: string) => parseInline(text.trimEnd(), options, context)

  function toNode(block: ScannedBlock<BlockNode>): BlockNode {
    switch (block.kind) {
      case 'paragraph':
        return { type: 'paragraph', children: inline(block.text) }
      case 'too-deep':
        return { type: 'paragraph', children: [{ type: 'text', value: block.text }] }
      case 'heading': {
        const children = inline(block.text)
        const id = options.headingIds && nextHeadingId(toPlainText(children))
        return { type: 'heading', depth: block.depth, children, ...(id && { id }) }
      }
      case 'code':
        return { type: 'code', value: block.value, ...parseCodeFenceInfo(block.info) }
      case 'rule':
        return { type: 'thematicBreak' }
      case 'quote':
        return toCallout(block.blocks) ?? { type: 'blockquote', children: block.blocks.map(toNode) }
      case 'list': {
        const { start, loose } = block
        const items = block.items.map(({ blocks, ...task }) => ({ children: blocks.map(toNode), ...task }))
        return { type: 'list', ordered: start !== null, ...(start !== null && { start }), loose, items }
      }
      case 'table':
        return {
          type: 'table',
          header: block.header.map(inline),
          align: block.align,
          rows: block.rows.map((row) => row.map(inline)),
        }
      case 'custom':
        return block.node
      default:
        return assertNever(block)
    }
  }

  function toCallout([first, ...rest]: ScannedBlock<BlockNode>[]): BlockNode | undefined {
    if (first?.kind !== 'paragraph') return undefined
    const [marker = '', kind = '', title = ''] = CALLOUT_MARKER.exec(first.text) ?? []
    const defaultTitle = CALLOUT_TITLES.get(kind.toLowerCase())
    if (defaultTitle === undefined) return undefined
    const text = first.text.slice(marker.length)
    const blocks = text === '' ? rest : [{ ...first, text }, ...rest]
    return { type: 'callout', kind, title: title.trim() || defaultTitle(), children: blocks.map(toNode) }
  }

  return (lines) => scanBlocks(lines, grammar).map(toNode)
}
