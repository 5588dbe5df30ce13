import {
  type ColumnAlignment,
  closesFence,
  indentOf,
  isBlank,
  isThematicBreak,
  type ListMarker,
  matchAlignmentRow,
  matchHeading,
  matchListMarker,
  matchOpeningFence,
  matchQuote,
  removeIndent,
  splitTableRow,
  trimStartSpaces,
} from './block-lines'

/** Quotes and lists nested deeper than this are not scanned. It bounds both the stack and the work per character. */
const MAX_DEPTH = 40
/** Short rows are padded, so the width of a table multiplies its cost. */
const MAX_TABLE_COLUMNS = 128
const BLANK_LINES_THAT_END_A_LIST = 3

export interface ScannedItem<Custom> {
  readonly checked?: boolean
  readonly blocks: ScannedBlock<Custom>[]
}

type BlockShape<Custom> =
  | { kind: 'paragraph' | 'too-deep'; text: string }
  | { kind: 'heading'; depth: number; text: string }
  | { kind: 'code'; info: string; value: string }
  | { kind: 'rule' }
  | { kind: 'quote'; blocks: ScannedBlock<Custom>[] }
  | { kind: 'list'; start: number | null; loose: boolean; items: ScannedItem<Custom>[] }
  | { kind: 'table'; header: string[]; align: ColumnAlignment[]; rows: string[][] }
  | { kind: 'custom'; node: Custom }

/** A block whose inline text is still source. Replies and memos share the block structure and differ inside it. */
export type ScannedBlock<Custom> = BlockShape<Custom> & { blankLinesBefore: number }

export interface BlockGrammar<Custom> {
  /** Offered wherever a block may begin. `end` is the index of the line after the block. */
  scanCustom(lines: readonly string[], index: number): { node: Custom; end: number } | null
  /** Also recognise indented code and underlined headings. */
  readonly classicForms: boolean
}

interface Scan<Custom> {
  readonly lines: readonly string[]
  readonly grammar: BlockGrammar<Custom>
  readonly depth: number
}

type Scanned<Custom> = [block: BlockShape<Custom>, end: number]

export function scanBlocks<Custom>(
  lines: readonly string[],
  grammar: BlockGrammar<Custom>,
  depth = 0,
): ScannedBlock<Custom>[] {
  if (depth > MAX_DEPTH) return [{ kind: 'too-deep', text: lines.join('\n'), blankLinesBefore: 0 }]
  const scan = { lines, grammar, depth }
  const blocks: ScannedBlock<Custom>[] = []
  let index = 0
  for (;;) {
    const start = skipBlankLines(lines, index)
    if (start === lines.length) return blocks
    const [block, end] = scanBlock(scan, start)
    blocks.push(Object.assign(block, { blankLinesBefore: start - index }))
    index = end
  }
}

function skipBlankLines(lines: readonly string[], start: number): number {
  let index = start
  while (index < lines.length && isBlank(lines[index] ?? '')) index += 1
  return index
}

function scanBlock<Custom>(scan: Scan<Custom>, index: number): Scanned<Custom> {
  const { lines, grammar } = scan
  const line = lines[index] ?? ''
  const custom = grammar.scanCustom(lines, index)
  if (custom !== null) return [{ kind: 'custom', node: custom.node }, custom.end]
  if (grammar.classicForms && indentOf(line) >= 4) return scanIndentedCode(lines, index)

  const fence = matchOpeningFence(line)
  if (fence !== null) {
    let end = index + 1
    // A fence that is indented as code is part of the code.
    const closes = (text = '') =>
      closesFence(text, fence) && !(grammar.classicForms && indentOf(text) >= fence.indent + 4)
    while (end < lines.length && !closes(lines[end])) end += 1
    const value = lines
      .slice(index + 1, end)
      .map((code) => removeIndent(code, fence.indent))
      .join('\n')
    return [{ kind: 'code', info: fence.info, value }, Math.min(end + 1, lines.length)]
  }
  const heading = matchHeading(line)
  if (heading !== null) return [{ kind: 'heading', ...heading }, index + 1]
  if (isThematicBreak(line)) return [{ kind: 'rule' }, index + 1]
  if (matchQuote(line) !== null) return scanQuote(scan, index)
  const marker = matchListMarker(line)
  if (marker !== null) return scanList(scan, index, marker)
  const table = matchTableHead(lines, index)
  return table === null ? scanParagraph(scan, index) : scanTable(scan, index, table)
}

function scanIndentedCode(lines: readonly string[], start: number): Scanned<never> {
  let end = start + 1
  for (let next = skipBlankLines(lines, end); indentOf(lines[next] ?? '') >= 4; next = skipBlankLines(lines, end)) {
    end = next + 1
  }
  const value = lines
    .slice(start, end)
    .map((line) => removeIndent(line, 4))
    .join('\n')
  return [{ kind: 'code', info: '', value }, end]
}

function interruptsParagraph<Custom>({ lines, grammar, depth }: Scan<Custom>, index: number): boolean {
  const line = lines[index] ?? ''
  if (isBlank(line) || matchOpeningFence(line) || matchHeading(line) || isThematicBreak(line)) return true
  if (matchQuote(line) !== null || matchTableHead(lines, index) || grammar.scanCustom(lines, index)) return true
  const marker = matchListMarker(line)
  // A sentence may wrap before "1932. ", but inside a list a number begins an item.
  return marker !== null && (depth > 0 || (marker.content !== '' && (marker.number ?? 1) === 1))
}

function scanParagraph<Custom>(scan: Scan<Custom>, start: number): Scanned<Custom> {
  const { lines, grammar } = scan
  let text = trimStartSpaces(lines[start] ?? '')
  let end = start + 1
  for (; end < lines.length; end += 1) {
    const line = lines[end] ?? ''
    if (grammar.classicForms && /^ {0,3}(?:={2,}|-{2,})[ \t]*$/.test(line)) {
      return [{ kind: 'heading', depth: line.includes('=') ? 1 : 2, text: text.trimEnd() }, end + 1]
    }
    if (interruptsParagraph(scan, end)) break
    text += `\n${trimStartSpaces(line)}`
  }
  return [{ kind: 'paragraph', text }, end]
}

/** Whether a line without the container's marker or indentation continues the paragraph above it. */
function continuesLazily<Custom>(scan: Scan<Custom>, index: number, previous = ''): boolean {
  if (isBlank(previous) || matchOpeningFence(previous) || matchHeading(previous)) return false
  return matchListMarker(scan.lines[index] ?? '') === null && !interruptsParagraph(scan, index)
}

function scanQuote<Custom>(scan: Scan<Custom>, start: number): Scanned<Custom> {
  const inner: string[] = []
  let end = start
  for (; end < scan.lines.length; end += 1) {
    const line = scan.lines[end] ?? ''
    const content = matchQuote(line)
    if (content === null && !continuesLazily(scan, end, inner.at(-1))) break
    inner.push(content ?? line)
  }
  return [{ kind: 'quote', blocks: scanBlocks(inner, scan.grammar, scan.depth + 1) }, end]
}

function scanList<Custom>(scan: Scan<Custom>, start: number, first: ListMarker): Scanned<Custom> {
  const items: ScannedItem<Custom>[] = []
  let loose = false
  let marker = first
  let index = start
  for (;;) {
    const [item, end] = scanItem(scan, index, marker)
    items.push(item)
    loose ||= item.blocks.some((block, position) => position > 0 && block.blankLinesBefore > 0)
    index = skipBlankLines(scan.lines, end)
    const next = index - end < BLANK_LINES_THAT_END_A_LIST ? matchListMarker(scan.lines[index] ?? '') : null
    // "12. May" below "7. May" is no eighth of May. But "1." may stand before every item, and a bullet has no number.
    const number = marker.number ?? 0
    const goesOn = next?.number === marker.number ? number <= 1 : next?.number === number + 1
    if (next?.delimiter !== first.delimiter || !goesOn)
      return [{ kind: 'list', start: first.number, loose, items }, end]
    loose ||= index > end
    marker = next
  }
}

function scanItem<Custom>(scan: Scan<Custom>, start: number, marker: ListMarker): [ScannedItem<Custom>, number] {
  const { lines } = scan
  const task = /^\[([ xX])\](?: |$)/.exec(marker.content)
  const inner = [marker.content.slice(task?.[0].length)]
  // People and models often indent by two spaces under "1. ", where three are due.
  const minimumIndent = Math.min(marker.contentIndent, marker.indent + 2)
  let end = start + 1
  for (let next = skipBlankLines(lines, end); next < lines.length; next = skipBlankLines(lines, end)) {
    const isIndented = indentOf(lines[next] ?? '') >= minimumIndent
    if (!isIndented && (next > end || !continuesLazily(scan, next, inner.at(-1)))) break
    for (; end <= next; end += 1) inner.push(removeIndent(lines[end] ?? '', marker.contentIndent))
  }
  const blocks = scanBlocks(inner, scan.grammar, scan.depth + 1)
  return [task === null ? { blocks } : { checked: task[1] !== ' ', blocks }, end]
}

interface TableHead {
  header: string[]
  align: ColumnAlignment[]
}

function matchTableHead(lines: readonly string[], index: number): TableHead | null {
  const line = lines[index] ?? ''
  const align = line.includes('|') ? matchAlignmentRow(lines[index + 1] ?? '') : null
  if (align === null || align.length > MAX_TABLE_COLUMNS) return null
  const header = splitTableRow(line)
  return header.length === align.length ? { header, align } : null
}

function scanTable<Custom>({ lines }: Scan<Custom>, start: number, head: TableHead): Scanned<Custom> {
  const last = head.header.length - 1
  const rows: string[][] = []
  let end = start + 2
  for (; lines[end]?.includes('|'); end += 1) {
    const cells = splitTableRow(lines[end] ?? '')
    // Surplus cells go into the last column, so that no text is dropped.
    rows.push(head.header.map((_, column) => (column === last ? cells.slice(last).join(' | ') : (cells[column] ?? ''))))
  }
  return [{ kind: 'table', ...head, rows }, end]
}
