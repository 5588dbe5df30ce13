/*
 * Turns the inline nodes of one block into a markdown string. `normalize` first reshapes them into
 * copies that markdown can express, then `write` walks these with a stack of open marks, taking
 * the edges from `markEdge` and the content from `writeLeaf`. Both styles start from the same
 * normalized nodes, and the read-back is compared with those nodes, not with the content passed
 * in.
 */
import { sanitizeUrl } from '#renderer/markdown/syntax/sanitize-url'
import { scanInlineMath } from '#renderer/markdown/syntax/scan-math'
import {
  encodeAfterFormula,
  encodeLeadingSpaces,
  escapeLineStart,
  escapeText,
  writeCodeSpan,
  writeImage,
  writeLinkTarget,
} from './escape-text'
import { isBareUrl, linkBareUrls } from './link-bare-urls'
import {
  appendInline,
  hasMark,
  type MemoMark,
  type MemoNode,
  markKey,
  marksKey,
  replaceNonBreakingSpaces,
  withMarks,
} from './memo-document'
import { readInline } from './read-inline'

const LINE_BREAK = '  \n'

/**
 * Marks missing here are handled apart: `markEdge` takes an unlisted type for a link, and
 * `writeLeaf` deals with `code` and `unlinked`.
 */
const SPAN_MARKS: Readonly<Record<string, { delimiter: string; tag: string }>> = {
  bold: { delimiter: '**', tag: 'strong' },
  italic: { delimiter: '*', tag: 'em' },
  strike: { delimiter: '~~', tag: 's' },
  underline: { delimiter: '++', tag: 'u' },
}

interface Style {
  /** Tags and full links, which read back the same wherever they stand. */
  readonly explicit: boolean
  /** For headings and cells. */
  readonly oneLine: boolean
}

/**
 * Writes the text of one block. Whether a delimiter works depends on the characters around it, so the result is read
 * back, and written with tags if it differs.
 */
export function writeInline(content: readonly MemoNode[], { oneLine }: Pick<Style, 'oneLine'>): string {
  const nodes = normalize(content)
  const markdown = write(nodes, { explicit: false, oneLine })
  // Text without marks skips the read-back, unless it holds `++`, which could read as underline
  // and which only the explicit style passes to `escapeText`.
  const isPlain = nodes.every(({ type, marks }) => type === 'text' && !marks) && !markdown.includes('++')
  return isPlain || signature(readInline(markdown)) === signature(nodes)
    ? markdown
    : write(nodes, { explicit: true, oneLine })
}

/**
 * Compares type, text or formula, and marks. Other attributes, such as an image's `src`, take no
 * part.
 */
function signature(nodes: readonly MemoNode[]): string {
  return JSON.stringify(nodes.map((node) => [node.type, node.text ?? node.attrs?.latex, marksKey(node)]))
}

/** The content as markdown can hold it. No character changes but the non-breaking space. */
function normalize(content: readonly MemoNode[]): MemoNode[] {
  const pieces = content.flatMap(toPieces)
  // A delimiter cannot stand on the outer side of a space, so spaces at the edge of a mark lose it.
  for (const direction of [pieces, pieces.toReversed()]) {
    // For bold "a " before plain "b", the forward pass keeps the space bold because of "a", and
    // the backward pass then strips it because of "b". In a run of spaces the loss carries on from
    // one to the next.
    direction.forEach((piece, index) => {
      const neighbour = direction[index - 1] ?? {}
      const isSpace = piece.type === 'hardBreak' || (piece.text?.trim() === '' && !hasMark(piece, 'code'))
      // This assignment is harmless to the document, since `toPieces` returns new objects.
      if (isSpace) piece.marks = piece.marks?.filter(({ type }) => !(type in SPAN_MARKS) || hasMark(neighbour, type))
    })
  }
  const nodes: MemoNode[] = []
  pieces.forEach((piece, index) => {
    // `unlinked` is written as a backslash, so it stays only on a colon right before `//`, as in
    // `https\://`.
    const isInAddress = piece.text === ':' && pieces[index + 1]?.text?.startsWith('//') && !hasMark(piece, 'code')
    const marks = piece.marks?.filter(({ type }) => type !== 'unlinked' || isInAddress)
    appendInline(nodes, withMarks(piece, marks ?? []))
  })
  return linkBareUrls(nodes)
}

/**
 * Cuts text into leading space, core and trailing space, so that `normalize` can unmark the spaces
 * alone: " a b " gives " ", "a b" and " ". An emoji becomes text, and images without a source and
 * blank formulas are dropped.
 */
function toPieces(node: MemoNode): MemoNode[] {
  const isText = node.type === 'text' || node.type === 'emoji'
  const marks = node.marks?.filter(({ type, attrs }) => {
    if (type === 'link') return Boolean(sanitizeUrl(attrs?.href ?? ''))
    return type === 'code' || type === 'unlinked' ? isText : type in SPAN_MARKS
  })
  if (node.type === 'hardBreak') return [{ type: 'hardBreak', marks }]
  if (node.type === 'inlineImage') return node.attrs?.src ? [{ ...node, marks }] : []
  if (node.type === 'inlineMath') return node.attrs?.latex?.trim() ? [{ ...node, marks }] : []

  const text = replaceNonBreakingSpaces(node.text ?? node.attrs?.emoji ?? '')
  const start = text.length - text.trimStart().length
  // For text of two spaces `start` is 2 but the trimmed length is 0. Without the maximum, the last
  // slice would repeat the spaces.
  const end = Math.max(start, text.trimEnd().length)
  return [text.slice(0, start), text.slice(start, end), text.slice(end)].flatMap((piece) =>
    piece === '' ? [] : { type: 'text', text: piece, marks },
  )
}

function write(nodes: readonly MemoNode[], style: Style): string {
  const markSets = nodes.map((node) => marksToWrite(node, style))
  const open: MemoMark[] = []
  const parts: string[] = []

  function closeFrom(depth: number): void {
    for (const mark of open.splice(depth).reverse()) parts.push(markEdge(mark, 'close', style))
  }

  // Returns the index after the last node in the unbroken run that carries the mark.
  function extentOf(mark: MemoMark, start: number): number {
    let end = start
    while (markSets[end]?.has(markKey(mark))) end += 1
    return end
  }

  nodes.forEach((node, index) => {
    const marks = markSets[index] ?? new Map<string, MemoMark>()
    const partCount = parts.length
    // Marks must nest, so an ended mark also closes those opened after it. The ones that go on are
    // no longer in `open` and start again below.
    const firstEnded = open.findIndex((mark) => !marks.has(markKey(mark)))
    if (firstEnded >= 0) closeFrom(firstEnded)
    const starting = [...marks.values()].filter((mark) => !open.some(({ type }) => type === mark.type))
    // The mark that lasts longest goes outside.
    for (const mark of starting.sort((a, b) => extentOf(b, index) - extentOf(a, index))) {
      // A `!` right before the bracket would turn the link into an image.
      if (mark.type === 'link') parts.push((parts.pop() ?? '').replace(/!$/, '\\!'))
      parts.push(markEdge(mark, 'open', style))
      open.push(mark)
    }
    // Set only if no mark edge was written since the previous node, so that a formula and this
    // text really touch.
    const follows = parts.length === partCount ? nodes[index - 1] : undefined
    // Of two breaks in a row, the first is written as a newline and the second, which starts a
    // line, as `<br>`.
    const startsLine = index === 0 || (nodes[index - 1]?.type === 'hardBreak' && parts.at(-1) !== '<br>')
    // An empty line would end the paragraph.
    if (node.type === 'hardBreak')
      parts.push(style.oneLine || startsLine || index === nodes.length - 1 ? '<br>' : LINE_BREAK)
    else if (follows?.type === 'inlineMath')
      parts.push(encodeAfterFormula(writeLeaf(node, style), follows.attrs?.latex))
    else parts.push(writeLeaf(node, style))
  })
  closeFrom(0)

  const markdown = parts.join('')
  // Line starts are escaped after joining, because one may be made up of several parts.
  return style.oneLine
    ? encodeLeadingSpaces(markdown)
    : markdown.split(LINE_BREAK).map(escapeLineStart).join(LINE_BREAK)
}

function marksToWrite({ marks = [], text = '' }: MemoNode, { explicit }: Style): Map<string, MemoMark> {
  // A link whose text is its own address is written as plain text, if nothing in it needs
  // escaping.
  const isBareLink = ({ attrs }: MemoMark) =>
    !explicit && attrs?.href === text && !attrs.title && isBareUrl(text) && escapeText(text) === text
  const isWrittenHere = (mark: MemoMark) => (mark.type === 'link' ? !isBareLink(mark) : mark.type in SPAN_MARKS)
  return new Map(marks.filter(isWrittenHere).map((mark) => [markKey(mark), mark]))
}

function markEdge({ type, attrs }: MemoMark, edge: 'open' | 'close', { explicit }: Style): string {
  const span = SPAN_MARKS[type]
  if (span === undefined) return edge === 'open' ? '[' : `]${writeLinkTarget(attrs?.href, attrs?.title)}`
  if (!explicit) return span.delimiter
  return edge === 'open' ? `<${span.tag}>` : `</${span.tag}>`
}

function writeLeaf(node: MemoNode, { explicit }: Style): string {
  if (node.type === 'inlineImage') return writeImage(node)
  if (node.type === 'inlineMath') {
    const latex: string = node.attrs?.latex
    // The short form is used only if the scanner finds exactly this formula in it.
    return !explicit && scanInlineMath(`$${latex}$`, 0)?.latex === latex ? `$${latex}$` : `$${writeCodeSpan(latex)}$`
  }
  const text = node.text ?? ''
  // Code goes first, as a backslash inside a code span would be read literally.
  if (hasMark(node, 'code')) return writeCodeSpan(text)
  if (hasMark(node, 'unlinked')) return `\\${text}`
  return escapeText(text, explicit ? '[]+' : hasMark(node, 'link') ? '[]' : '')
}
