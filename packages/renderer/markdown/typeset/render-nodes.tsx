import { createElement, type ElementType, Fragment, type ReactNode } from 'react'
import * as m from '#renderer/messages/markdown'
import { assertNever } from '#shared/state/assert-never'
import type { BlockNode, CodeNode, FootnoteItem, InlineNode, ListItem, ParseOptions } from '../dialect/document-tree'
import { toPlainText } from '../dialect/parse-inline'
import type { MarkdownHighlighter } from '../highlighter/create-code-highlighter'
import { SanitizedHtml } from './sanitized-html'

/** Replacements by element name. */
export type MarkdownComponents = Readonly<Record<string, ElementType | undefined>>

export interface RenderOptions extends ParseOptions {
  readonly highlighter?: MarkdownHighlighter
  readonly codeLineNumbers?: boolean
  readonly components?: MarkdownComponents
}

type Key = string | number

function element(options: RenderOptions, name: string, props: Record<string, unknown>, ...children: ReactNode[]) {
  return createElement(options.components?.[name] ?? name, props, ...children)
}

function renderInlines(nodes: readonly InlineNode[], options: RenderOptions): ReactNode[] {
  return nodes.map((node, index) => renderInlineNode(node, options, index))
}

function renderBlocks(nodes: readonly BlockNode[], options: RenderOptions, parentKey: Key): ReactNode[] {
  return nodes.map((node, index) => renderBlockNode(node, options, `${parentKey}:${index}`))
}

const SPAN_ELEMENTS = { strong: 'strong', emphasis: 'em', strike: 'del' } as const

export function renderInlineNode(node: InlineNode, options: RenderOptions, key: Key): ReactNode {
  switch (node.type) {
    case 'text':
      return node.value
    case 'inlineCode':
      return element(options, 'code', { key }, node.value)
    case 'strong':
    case 'emphasis':
    case 'strike':
      return element(options, SPAN_ELEMENTS[node.type], { key }, renderInlines(node.children, options))
    case 'footnoteReference': {
      const link = {
        id: `user-content-fnref-${node.id}${node.referenceIndex ? `:${node.referenceIndex}` : ''}`,
        href: `#user-content-fn-${node.id}`,
        'data-footnote-ref': '',
        'aria-describedby': 'footnote-label',
      }
      return element(options, 'sup', { key }, element(options, 'a', link, node.number))
    }
    case 'link':
      return element(options, 'a', { key, href: node.href, title: node.title }, renderInlines(node.children, options))
    case 'image':
      return element(options, 'img', { key, src: node.src, alt: node.alt, title: node.title })
    case 'break':
      return element(options, 'br', { key })
    case 'inlineHtml':
      return options.allowHtml ? element(options, 'span', { key }, <SanitizedHtml html={node.value} />) : node.value
    default:
      return assertNever(node)
  }
}

/** With `dir` a block takes the direction of its text. What is inside it follows, so only the outermost gets one. */
export function renderBlockNode(node: BlockNode, options: RenderOptions, key: Key, dir?: 'auto'): ReactNode {
  switch (node.type) {
    case 'heading': {
      const { id } = node
      const anchor =
        id &&
        element(options, 'a', { href: `#${id}`, className: 'heading-anchor', 'aria-hidden': true, tabIndex: -1 }, '#')
      const props = { key, id, dir, 'data-framework': node.framework }
      return element(options, `h${node.depth}`, props, renderInlines(node.children, options), anchor)
    }
    case 'paragraph':
      return element(options, 'p', { key, dir }, renderInlines(node.children, options))
    case 'code':
      return renderCodeBlock(node, options, key)
    case 'list': {
      const start = node.ordered && node.start !== 0 && node.start !== 1 ? node.start : undefined
      const items = node.items.map((item, index) => renderListItem(item, node.loose, options, `${key}:${index}`))
      return element(options, node.ordered ? 'ol' : 'ul', { key, start, dir }, items)
    }
    case 'blockquote':
      return element(options, 'blockquote', { key, dir }, renderBlocks(node.children, options, key))
    case 'table':
      return renderTable(node, options, key, dir)
    case 'footnotes':
      return renderFootnotes(node.items, options, key)
    case 'thematicBreak':
      return element(options, 'hr', { key })
    case 'html':
      if (!options.allowHtml) return element(options, 'p', { key }, node.value)
      return element(options, 'div', { key }, <SanitizedHtml html={node.value} />)
    case 'callout':
      return element(
        options,
        'div',
        { key, dir, className: `markdown-alert markdown-alert-${node.kind.toLowerCase()}` },
        element(options, 'p', { className: 'markdown-alert-title' }, node.title),
        element(options, 'div', { className: 'markdown-alert-content' }, renderBlocks(node.children, options, key)),
      )
    case 'component':
      return element(
        options,
        node.tagName,
        { ...node.attributes, ...node.properties, key },
        renderBlocks(node.children, options, key),
      )
    default:
      return assertNever(node)
  }
}

function renderCodeBlock(node: CodeNode, options: RenderOptions, key: Key): ReactNode {
  const { value, title, highlightLines } = node
  const lang = node.lang ?? 'plaintext'
  const className = `language-${lang}`
  const html = options.highlighter?.(value, lang, { highlightLines, lineNumbers: options.codeLineNumbers })
  const code =
    html === undefined
      ? element(options, 'code', { className }, value)
      : element(options, 'code', { className, dangerouslySetInnerHTML: { __html: html } })
  const props = {
    key,
    dir: 'ltr',
    className: options.codeLineNumbers ? 'tm-code tm-code--line-numbers' : 'tm-code',
    'data-lang': lang,
    'data-code-title': title,
    'data-filename': node.file,
    'data-framework': node.framework,
    // A replacement needs the source for copying; a plain element has no use for it.
    ...(options.components?.pre && { source: value }),
  }
  const pre = element(options, 'pre', props, code)
  if (title === undefined) return pre
  const caption = element(options, 'figcaption', {}, title)
  return element(options, 'figure', { key, className: 'tm-code-frame', 'data-lang': lang }, caption, pre)
}

function renderListItem({ children, checked }: ListItem, loose: boolean, options: RenderOptions, key: Key): ReactNode {
  const [first] = children
  const label = checked !== undefined && first?.type === 'paragraph' ? toPlainText(first.children) : undefined
  const checkbox = checked !== undefined && (
    <>
      {element(options, 'input', {
        type: 'checkbox',
        checked,
        disabled: true,
        readOnly: true,
        'aria-label': label,
      })}{' '}
    </>
  )
  const blocks = children.map((block, index) => {
    const blockKey = `${key}:${index}`
    if (block.type !== 'paragraph') return renderBlockNode(block, options, blockKey)
    const content = [index === 0 && checkbox, renderInlines(block.children, options)]
    return loose
      ? element(options, 'p', { key: blockKey }, ...content)
      : createElement(Fragment, { key: blockKey }, ...content)
  })
  return element(options, 'li', { key }, first?.type !== 'paragraph' && checkbox, blocks)
}

function renderTable(
  { header, align, rows }: BlockNode & { type: 'table' },
  options: RenderOptions,
  key: Key,
  dir: 'auto' | undefined,
): ReactNode {
  const renderRow = (cells: InlineNode[][], name: 'th' | 'td', rowKey: Key) =>
    element(
      options,
      'tr',
      { key: rowKey },
      cells.map((cell, column) => {
        const style = align[column] ? { textAlign: align[column] } : undefined
        return element(options, name, { key: column, style }, renderInlines(cell, options))
      }),
    )
  return element(
    options,
    'table',
    { key, dir },
    element(options, 'thead', {}, renderRow(header, 'th', 'header')),
    rows.length > 0 &&
      element(
        options,
        'tbody',
        {},
        rows.map((row, index) => renderRow(row, 'td', index)),
      ),
  )
}

function renderFootnotes(items: readonly FootnoteItem[], options: RenderOptions, key: Key): ReactNode {
  const rows = items.map(({ id, number, children }) => {
    const back = {
      href: `#user-content-fnref-${id}`,
      'data-footnote-backref': '',
      'aria-label': m.markdownBackToText(),
    }
    const props = { key: number, id: `user-content-fn-${id}`, value: number }
    return element(
      options,
      'li',
      props,
      renderBlocks(children, options, id),
      ' ',
      element(options, 'a', back, '↩\uFE0E'),
    )
  })
  return element(
    options,
    'section',
    { key, className: 'footnotes', 'data-footnotes': '' },
    element(options, 'h2', { id: 'footnote-label', className: 'sr-only' }, m.markdownFootnotes()),
    element(options, 'ol', {}, rows),
  )
}
