import type { Editor } from '@tiptap/core'
import { Fragment, type Node, type ResolvedPos, Slice } from '@tiptap/pm/model'
import type { Selection } from '@tiptap/pm/state'
import { Transform } from '@tiptap/pm/transform'

export interface TextRange {
  readonly from: number
  readonly to: number
}

export interface SelectedText {
  readonly markdown: string
  /** Several where a part of a table is selected: one for each cell. */
  readonly ranges: readonly TextRange[]
}

/** Before the text of the only block that is always one line. */
const LINE_MARK = '# '

const isList = (node?: Node) => node?.type.name.endsWith('List') ?? false
const isPoint = ({ type }: Node) => type.name.endsWith('Item')
const holdsBlocks = (node: Node) => !node.isTextblock && !isList(node) && !/^table(?:Row)?$/.test(node.type.name)
const isFormula = ({ type }: Node) => type.name === 'blockMath'
const isInLine = ($from: ResolvedPos, to: number) => $from.parent.isTextblock && to <= $from.end()

function parse({ markdown, schema }: Editor, text: string): Node {
  return schema.nodeFromJSON(markdown?.parse(text))
}

function write({ markdown }: Editor, blocks: Fragment | Node): string {
  return markdown?.serialize({ type: 'doc', content: Fragment.from(blocks).toJSON() }) ?? ''
}

/** Text in which every position counts as one letter. */
const textIn = (node: Node, from: number, to: number) =>
  node.textBetween(from, to, '', ({ type }) => (type.name === 'hardBreak' ? '\n' : '-'))

/** What of each line is in the range. A formula between the lines is one, too. */
function linesIn(doc: Node, { from, to }: TextRange): TextRange[] {
  const lines: TextRange[] = []
  doc.nodesBetween(from, to, (node, start) => {
    const border = node.isTextblock ? 1 : 0
    if (node.isTextblock || isFormula(node))
      lines.push({ from: Math.max(from, start + border), to: Math.min(to, start + node.nodeSize - border) })
    return !node.isTextblock
  })
  return lines
}

/** The range without the white space around its text, which a model would leave out. Null where there is no text. */
function trim(doc: Node, range: TextRange): TextRange | null {
  const lines = linesIn(doc, range).flatMap(({ from, to }) => {
    const text = textIn(doc, from, to)
    return text.trim() === '' ? [] : { from: to - text.trimStart().length, to: from + text.trimEnd().length }
  })
  const [first, last] = [lines[0], lines.at(-1)]
  return first && last ? { from: first.from, to: last.to } : null
}

/** The innermost block that holds the range and can hold other blocks in its place. */
function depthAround($from: ResolvedPos, to: number, first?: Node): number {
  let depth = $from.sharedDepth(to)
  // Points stand beside the one that they replace, not below it.
  while (!holdsBlocks($from.node(depth)) || (isList(first) && isPoint($from.node(depth)))) depth -= 1
  return depth
}

function writeRange(editor: Editor, { from, to }: TextRange): string {
  const { doc, schema } = editor.state
  const $from = doc.resolve(from)
  if (!isInLine($from, to)) {
    const depth = depthAround($from, to)
    const start = $from.start(depth)
    return write(editor, $from.node(depth).content.cut(from - start, to - start))
  }
  const { content } = doc.slice(from, to)
  const hasLines = content.content.some(({ type }) => type.name === 'hardBreak')
  if (hasLines) return write(editor, schema.node('paragraph', null, content))
  return write(editor, schema.node('heading', { level: 1 }, content)).slice(LINE_MARK.length)
}

/** Null where no text is selected, or only code. */
export function readSelected(editor: Editor, selection: Selection = editor.state.selection): SelectedText | null {
  const { doc, schema } = editor.state
  const { $from, $to } = selection
  const [part] = selection.ranges.length > 1 ? selection.content().content.content : []
  if (part?.type.name === 'tableRow') {
    // A column is aligned as a whole.
    const withoutLooks = (row: Node) =>
      row.copy(Fragment.from(row.children.map(({ type, content }) => type.create(null, content))))
    const rows = selection.content().content.content.map(withoutLooks)
    const ranges = selection.ranges.map((range) => ({ from: range.$from.pos, to: range.$to.pos }))
    return { markdown: write(editor, schema.node('table', null, rows)), ranges: ranges.sort((a, b) => a.from - b.from) }
  }
  const table = $from.depth - 2
  const range = trim(
    doc,
    part ? { from: $from.before(table), to: $from.after(table) } : { from: $from.pos, to: $to.pos },
  )
  if (range === null) return null
  const $start = doc.resolve(range.from)
  if ($start.parent.type.spec.code && isInLine($start, range.to)) return null
  return { markdown: writeRange(editor, range), ranges: [range] }
}

/** All but the words and formulas. */
function formOf({ type, attrs, isTextblock, children }: Node): string {
  const { colwidth: _, latex: __, ...form } = attrs
  return `${type.name}${JSON.stringify(form)}${isTextblock ? '' : `(${children.map(formOf)})`}`
}

function textsOf(node: Node): Fragment[] {
  if (isFormula(node)) return [Fragment.from(node)]
  return node.isTextblock ? [node.content] : node.children.flatMap(textsOf)
}

/** The new text of each line that holds one. Null when the form is new, too. */
function readNewLines(editor: Editor, markdown: string, text: string, isLine: boolean): Fragment[] | null {
  const [before, after] = [parse(editor, markdown), parse(editor, text)]
  if (formOf(before) !== formOf(after)) return null
  // "2. May" within a line is no list.
  if (isLine && after.firstChild?.type.name !== 'paragraph')
    return readNewLines(editor, LINE_MARK + markdown, LINE_MARK + text, false)
  const old = textsOf(before)
  return textsOf(after).filter(({ size }, index) => size > 0 || old[index]?.size !== 0)
}

/** The types along one side, from the outermost block to the line. */
function spineOf(blocks: readonly Node[], side: 0 | -1): string[] {
  const block = blocks.at(side)
  return block === undefined || block.isInline ? [] : [block.type.name, ...spineOf(block.children, side)]
}

/** How far it is over the white space to what stays of a line. */
function spaceBeside({ parent, parentOffset }: ResolvedPos, side: 0 | -1): number {
  const before = textIn(parent, 0, parentOffset)
  const behind = textIn(parent, parentOffset, parent.content.size)
  return side === 0 ? before.trimEnd().length - before.length : behind.length - behind.trimStart().length
}

/**
 * Where one side of new blocks comes, and how many levels of them go on with what is left there of a line, list or
 * quotation.
 */
function joinAt($place: ResolvedPos, depth: number, blocks: readonly Node[], side: 0 | -1, isLine: boolean) {
  const spine = spineOf(blocks, side)
  const inLine = { at: $place.pos, open: 1 }
  if (isLine && spine[0] === 'paragraph') return inLine
  let { pos: at, depth: left } = $place
  while (left > depth && at === (side === 0 ? $place.start(left) : $place.end(left))) {
    at = side === 0 ? $place.before(left) : $place.after(left)
    left -= 1
  }
  const around = Array.from({ length: left - depth }, (_, index) => $place.node(depth + 1 + index).type.name)
  if (around.every((type, index) => type === spine[index])) return { at, open: around.length }
  if (spine[0] === 'paragraph') return inLine
  const isPartOfLine = left === $place.depth && $place.parent.isTextblock
  return { at: isPartOfLine ? at + spaceBeside($place, side) : at, open: 0 }
}

/** Returns false when the blocks have no place there. */
function replaceBlocks(tr: Transform, { from, to }: TextRange, blocks: readonly Node[]): boolean {
  const [$from, $to] = [tr.doc.resolve(from), tr.doc.resolve(to)]
  const depth = depthAround($from, to, blocks[0])
  const content = Fragment.from(blocks)
  if (!$from.node(depth).canReplace($from.index(depth), $to.indexAfter(depth), content)) return false
  const isLine = isInLine($from, to)
  const start = joinAt($from, depth, blocks, 0, isLine)
  const end = joinAt($to, depth, blocks, -1, isLine)
  tr.replace(start.at, end.at, new Slice(content, start.open, end.open))
  return true
}

/** Where even the old text would not come back as it was, as in half a table, a new one would do harm. */
function canReplaceBlocks(
  editor: Editor,
  doc: Node,
  markdown: string,
  [range, ...others]: readonly TextRange[],
): boolean {
  const tr = new Transform(doc)
  const isPutBack = range && others.length === 0 && replaceBlocks(tr, range, parse(editor, markdown).children)
  return isPutBack === true && formOf(tr.doc) === formOf(doc)
}

/** Returns false when the new text has no place there. */
export function replaceSelected(
  editor: Editor,
  tr: Transform,
  { markdown, ranges }: SelectedText,
  text: string,
): boolean {
  const { doc } = tr
  const [range, ...others] = ranges
  if (range === undefined) return false
  const isLine = others.length === 0 && isInLine(doc.resolve(range.from), range.to)
  const lines = readNewLines(editor, markdown, text, isLine)
  const places = ranges.flatMap((part) => linesIn(doc, part)).filter(({ from, to }) => from < to)
  if (lines?.length === places.length) {
    for (const { from, to } of places.toReversed()) {
      const line = lines.pop() ?? Fragment.empty
      if (!line.eq(doc.slice(from, to).content)) tr.replaceWith(from, to, line)
    }
    return true
  }
  return (
    (isLine || canReplaceBlocks(editor, doc, markdown, ranges)) &&
    replaceBlocks(tr, range, parse(editor, text).children)
  )
}
