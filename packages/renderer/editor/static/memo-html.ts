/*
 * Turns a parsed memo tree into an HTML string by plain recursion. A switch on the node type picks
 * the markup, while code blocks, formulas and tables go to builders of their own. Text, inline
 * pictures and formulas are wrapped in their marks last, around finished HTML. Raw text and
 * attribute values are escaped at the point where they are written, so a string passed on as
 * content is already markup and must not be escaped again. The caller's formula callback travels
 * down through the recursion.
 */
import { escapeHtml } from '#renderer/markdown/escape-html'
import { codeHighlighter } from '#renderer/markdown/highlighter/code-highlighter'
import { layoutHighlightLines, serializeNodes } from '#renderer/markdown/highlighter/layout-lines'
import { editorFormulaEmpty, editorTask } from '#renderer/messages/editor'
import { markdownCopyCode } from '#renderer/messages/markdown'
import { createTagPattern, TAG_SIGN } from '#shared/note-domain/hashtags'
import { codeLanguageLabel, codeLanguageOf } from '../code-languages'
import { COPY_PATH } from '../editor-glyphs'
import { computeTableColumnWidths, TABLE_CELL_MIN_WIDTH } from '../memo-format'
import { hasMark, type MemoMark, type MemoNode, textOf } from '../memo-markdown/memo-document'
import { pictureHtml } from '../picture-html'

/** Returns the HTML of a formula. */
export type RenderFormula = (latex: string, display: boolean) => string

type Attributes = Readonly<Record<string, string | number | null | undefined | false>>

/**
 * Inserts `content` as it is, so callers escape raw text first. Leaving it out writes only the
 * opening tag, as `input` and `col` need; an empty string still gives a closed pair.
 */
function tag(name: string, attributes: Attributes, content?: string): string {
  let opening = `<${name}`
  for (const [key, value] of Object.entries(attributes)) {
    // Null, undefined and false drop the attribute, but an empty string and 0 are written. So
    // `disabled: ''` becomes `disabled=""`, which HTML reads as switched on.
    if (value != null && value !== false) opening += ` ${key}="${escapeHtml(String(value))}"`
  }
  return content === undefined ? `${opening}>` : `${opening}>${content}</${name}>`
}

/**
 * Node types that need neither attributes nor special children; the default branch looks them up
 * here.
 */
const PLAIN_ELEMENTS: Readonly<Record<string, string>> = {
  blockquote: 'blockquote',
  bulletList: 'ul',
  listItem: 'li',
  tableRow: 'tr',
}
/**
 * A mark without an entry becomes a bare `span`, except for links, which are built separately.
 */
const MARK_ELEMENTS: Readonly<Record<string, string>> = {
  bold: 'strong',
  italic: 'em',
  strike: 's',
  underline: 'u',
  code: 'code',
}
const COPY_GLYPH = `<svg aria-hidden="true" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.75" stroke-linecap="round"><path d="${COPY_PATH}"></path></svg>`

/** Writes the markup of the live editor and its node views, so that one style sheet serves both. */
export function toMemoHtml(node: MemoNode, renderFormula: RenderFormula): string {
  // A node without a type gets '' and so ends in the default branch.
  const { type = '', attrs = {}, content = [] } = node
  // A function, not a value, so that types which never call it, such as code blocks, do not render
  // their children for nothing.
  const children = () => content.map((child) => toMemoHtml(child, renderFormula)).join('')
  // An empty last line has a height only when a break ends it.
  const lines = () => children() + (content.length === 0 || content.at(-1)?.type === 'hardBreak' ? '<br>' : '')

  switch (type) {
    case 'doc':
      return children()
    case 'text':
      // Inside code and links a tag sign is ordinary text, so only other text is searched for
      // tags.
      return wrapInMarks(
        node,
        hasMark(node, 'code') || hasMark(node, 'link') ? escapeHtml(textOf(node)) : highlightTags(textOf(node)),
      )
    case 'hardBreak':
      return '<br>'
    case 'paragraph':
      return tag('p', {}, lines())
    case 'heading':
      return tag(`h${attrs.level}`, {}, lines())
    case 'orderedList':
      // A list that starts at 1 yields false and gets no attribute; one that starts at 3 gets
      // `start="3"`.
      return tag('ol', { start: attrs.start !== 1 && attrs.start }, children())
    case 'taskList':
      return tag('ul', { 'data-type': 'taskList' }, children())
    case 'taskItem': {
      // The box is named after the first child of the task, or by a general label when that holds
      // no words.
      const label = textOf(content[0] ?? {}) || editorTask()
      // Written as disabled; the static view enables it after mounting if tasks can be ticked
      // there.
      const checkbox = tag('input', {
        type: 'checkbox',
        disabled: '',
        checked: attrs.checked && '',
        'aria-label': label,
      })
      // By its type the editor recognises a task that is copied from here. The box is not copied along.
      const task = { 'data-type': 'taskItem', 'data-checked': String(attrs.checked) }
      // The static view finds the box through `li[data-checked] > label > input` and the words as
      // the first child of the element after the label, so this nesting must stay in step with it.
      return tag('li', task, `<label>${checkbox}</label><div>${children()}</div>`)
    }
    case 'horizontalRule':
      return '<div data-type="horizontalRule"><hr></div>'
    case 'codeBlock':
      return codeBlockHtml(node)
    case 'image': {
      const frame = tag('span', { 'data-testid': 'image-display', class: 'image-display' }, pictureHtml(attrs))
      return tag('span', { 'data-testid': 'image-view', class: 'block' }, frame)
    }
    case 'inlineImage':
      return wrapInMarks(node, pictureHtml(attrs, 'inline-image'))
    case 'inlineMath':
    case 'blockMath':
      return wrapInMarks(node, mathHtml(node, renderFormula))
    case 'table':
      return tableHtml(node, children())
    case 'tableHeader':
    case 'tableCell':
      return tag(
        type === 'tableHeader' ? 'th' : 'td',
        { style: attrs.align && `text-align: ${attrs.align}` },
        children(),
      )
    default: {
      const name = PLAIN_ELEMENTS[type]
      if (name !== undefined) return tag(name, {}, children())
      console.warn(`[editor-static-renderer] Unhandled node: ${type}`)
      // An unknown node loses its element but not its words: its children are shown, or its own
      // text if they render to nothing.
      return children() || escapeHtml(textOf(node))
    }
  }
}

function wrapInMarks({ marks = [] }: MemoNode, html: string): string {
  const wrap = (inner: string, { type, attrs }: MemoMark) =>
    type === 'link'
      ? tag('a', { href: attrs?.href, title: attrs?.title, rel: 'noopener noreferrer nofollow' }, inner)
      : tag(MARK_ELEMENTS[type] ?? 'span', {}, inner)
  // Runs from the last mark to the first, so the first ends up outermost: bold then italic around
  // x gives `<strong><em>x</em></strong>`.
  return marks.reduceRight(wrap, html)
}

function highlightTags(text: string): string {
  if (!TAG_SIGN.test(text)) return escapeHtml(text)
  let html = ''
  let offset = 0
  // `matchAll` throws unless the pattern is global. Group 1 is the part of the match before the
  // tag, and it stays outside the highlight. If " #b" matches at index 1 in "a #b", "a " is
  // written plain, "#b" is highlighted and the offset moves to 4.
  for (const { 0: whole, 1: before = '', index } of text.matchAll(createTagPattern())) {
    // Slicing comes before escaping because the match positions count characters of the raw text.
    html += escapeHtml(text.slice(offset, index + before.length))
    html += tag('span', { class: 'tag-highlight' }, escapeHtml(whole.slice(before.length)))
    offset = index + whole.length
  }
  return html + escapeHtml(text.slice(offset))
}

function codeBlockHtml(node: MemoNode): string {
  const language = codeLanguageOf(node.attrs?.language)
  const code = textOf(node)
  const highlighted = serializeNodes(layoutHighlightLines(codeHighlighter.tokenize(code, language).tokens, {}))
  const copyLabel = markdownCopyCode()
  // The click handler of the static view starts from `data-static-copy`, goes up to
  // `.code-block-view` and reads the `code` element inside it. Renaming or moving one of these
  // breaks copying.
  const button = tag(
    'button',
    {
      type: 'button',
      class: 'code-block-copy',
      'data-testid': 'code-block-copy',
      'data-static-copy': 'true',
      title: copyLabel,
    },
    COPY_GLYPH,
  )
  const label = tag('span', {}, escapeHtml(codeLanguageLabel(language)))
  const header = tag('div', { class: 'code-frame-header', contenteditable: 'false' }, label + button)
  // A final newline in a `pre` shows no line of its own, so "a\n" would look like one line without
  // the break. The break adds nothing to `textContent`, so the copied code stays the same.
  const lastLine = code === '' || code.endsWith('\n') ? '<br>' : ''
  const pre = tag('pre', {}, tag('code', { class: `language-${language}` }, highlighted + lastLine))
  return tag('div', { 'data-testid': 'code-block-view', class: 'code-block-view code-frame' }, header + pre)
}

function mathHtml({ type, attrs }: MemoNode, renderFormula: RenderFormula): string {
  const latex: string = attrs?.latex?.trim() ?? ''
  const display = type === 'blockMath'
  // A missing or blank formula never reaches the callback. It shows a hint instead and is marked
  // with `data-empty`, which other formulas do not carry.
  const content = latex === '' ? tag('span', {}, escapeHtml(editorFormulaEmpty())) : renderFormula(latex, display)
  return tag(
    display ? 'div' : 'span',
    {
      'data-testid': 'math-view',
      class: 'math-view',
      'data-type': display ? 'block-math' : 'inline-math',
      'data-latex': latex,
      'data-display': display ? 'block' : 'inline',
      'data-empty': latex === '' && 'true',
    },
    content,
  )
}

function tableHtml(node: MemoNode, rows: string): string {
  const { colgroup, tableWidth, tableMinWidth } = computeTableColumnWidths(node, TABLE_CELL_MIN_WIDTH)
  // The table's own style wins, then a computed width; the minimum width applies only when both
  // are absent.
  const style = node.attrs?.style || (tableWidth ? `width: ${tableWidth}` : `min-width: ${tableMinWidth}`)
  const columns = colgroup.map((declaration) => tag('col', { style: declaration })).join('')
  const table = tag('table', { style }, `<colgroup>${columns}</colgroup><tbody>${rows}</tbody>`)
  const layers =
    '<div class="table-controls" style="position: relative"></div><div class="table-selection-overlay-container"></div>'
  return `<div data-content-type="table"><div class="tableWrapper"><div class="table-container">${table}</div>${layers}</div></div>`
}
