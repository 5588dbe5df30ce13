import { encodeTrailingSpace, fenceFor, writeImage } from './escape-text'
import { type MemoNode, replaceNonBreakingSpaces, textOf } from './memo-document'
import { writeInline } from './write-inline'

const LIST_TYPES = new Set(['bulletList', 'orderedList', 'taskList'])
const MAX_LIST_NUMBER = 999_999_999
const ALIGNMENT_CELLS: Readonly<Record<string, string>> = { left: ':--', center: ':-:', right: '--:' }

/** Blocks and cells that are written again unchanged, as most are after a key press, cost nothing. */
const written = new WeakMap<MemoNode, string>()

function writeOnce(node: MemoNode, write: (node: MemoNode) => string): string {
  const markdown = written.get(node) ?? write(node)
  written.set(node, markdown)
  return markdown
}

/** Writes a document as markdown that `readMemo` reads back with the same characters. Nodes must not be mutated. */
export function writeMemo(doc: MemoNode): string {
  return replaceNonBreakingSpaces(joinBlocks(writeBlocks(doc.content), '\n\n'))
}

interface WrittenBlock {
  readonly node: MemoNode
  /** Empty for an empty paragraph. */
  readonly markdown: string
}

/** Leaves out images that have no source, and empty paragraphs at the end. */
function writeBlocks(nodes: readonly MemoNode[] = []): WrittenBlock[] {
  const blocks: WrittenBlock[] = []
  let alternate = false
  for (const node of nodes) {
    if (node.type === 'image' && !node.attrs?.src) continue
    // Two lists of one kind in a row stay apart only when their markers differ.
    alternate = !alternate && LIST_TYPES.has(node.type ?? '') && blocks.at(-1)?.node.type === node.type
    blocks.push({ node, markdown: alternate ? writeList(node, true) : writeOnce(node, writeBlock) })
  }
  return blocks.slice(0, blocks.findLastIndex(({ markdown }) => markdown !== '') + 1)
}

function joinBlocks(blocks: readonly WrittenBlock[], separator: string): string {
  return blocks.map(({ markdown }) => markdown).join(separator)
}

/** The blocks inside a quote or an item, which cannot begin with an empty line. */
function writeNestedBlocks({ content }: MemoNode): WrittenBlock[] {
  const blocks = writeBlocks(content)
  return blocks.slice(
    Math.max(
      0,
      blocks.findIndex(({ markdown }) => markdown !== ''),
    ),
  )
}

function writeBlock(node: MemoNode): string {
  const { attrs = {}, content = [] } = node
  switch (node.type) {
    case 'heading':
      return `${'#'.repeat(attrs.level ?? 1)} ${writeInline(content, { oneLine: true }).replace(/(?<=^|[ \t])#+[ \t]*$/, '\\$&')}`
    case 'blockquote':
      return joinBlocks(writeNestedBlocks(node), '\n\n')
        .split('\n')
        .map((line) => (line === '' ? '>' : `> ${line}`))
        .join('\n')
    case 'codeBlock': {
      const code = textOf(node)
      const fence = fenceFor(code, 3)
      return `${fence}${(attrs.language ?? '').replace(/[`\r\n]/g, '').trim()}\n${code}\n${fence}`
    }
    case 'blockMath':
      // A line of the source that holds only the marker is indented, or it would end the formula.
      return `$$\n${(attrs.latex ?? '').replace(/^[ \t]{0,3}\$\$[ \t]*$/gm, '    $&')}\n$$`
    case 'horizontalRule':
      return '---'
    case 'image':
      return writeImage(node)
    case 'table':
      return writeTable(node)
    default:
      return LIST_TYPES.has(node.type ?? '') ? writeList(node, false) : writeInline(content, { oneLine: false })
  }
}

function writeList({ type, attrs, content = [] }: MemoNode, alternate: boolean): string {
  const start = Math.min(Math.max(0, Number.isInteger(attrs?.start) ? attrs?.start : 1), MAX_LIST_NUMBER)
  return content
    .map((item, index) => {
      const number = Math.min(start + index, MAX_LIST_NUMBER)
      const marker = type === 'orderedList' ? `${number}${alternate ? ')' : '.'} ` : alternate ? '* ' : '- '
      const box = item.type === 'taskItem' ? (item.attrs?.checked ? '[x] ' : '[ ] ') : ''
      const indent = ' '.repeat(marker.length)
      return marker + box + writeItemContent(item).replace(/\n(?=[^\n])/g, `\n${indent}`)
    })
    .join('\n')
}

function writeItemContent(item: MemoNode): string {
  const blocks = writeNestedBlocks(item)
  const [first, second] = blocks
  if (first === undefined) return ''
  if (first.node.type !== 'paragraph') return `\n${joinBlocks(blocks, '\n\n')}`
  if (second === undefined) return first.markdown
  // Only a list that starts with a bullet or with 1, and with text, may follow a paragraph directly.
  const isTight = LIST_TYPES.has(second.node.type ?? '') && /^(?:-|1\.) \S/.test(second.markdown)
  return first.markdown + (isTight ? '\n' : '\n\n') + joinBlocks(blocks.slice(1), '\n\n')
}

function writeTable({ content: rows = [] }: MemoNode): string {
  // A merged cell, which only pasting can bring, keeps its first slot. The others stay empty.
  const grid: string[][] = rows.map(() => [])
  const alignments: (string | undefined)[] = []
  rows.forEach(({ content: cells = [] }, row) => {
    let column = 0
    for (const cell of cells) {
      while (grid[row]?.[column] !== undefined) column += 1
      const { colspan = 1, rowspan = 1, align } = cell.attrs ?? {}
      alignments[column] ??= ALIGNMENT_CELLS[align]
      grid.slice(row, row + Math.max(1, rowspan)).forEach((slots, down) => {
        for (let right = 0; right < Math.max(1, colspan); right += 1)
          slots[column + right] = down + right === 0 ? writeOnce(cell, writeCell) : ''
      })
    }
  })
  const width = grid.reduce((widest, slots) => Math.max(widest, slots.length), 1)
  const writeRow = (slots: readonly (string | undefined)[], filler = '') =>
    `| ${Array.from({ length: width }, (_, column) => slots[column] ?? filler).join(' | ')} |`
  const [header = [], ...body] = grid
  return [writeRow(header), writeRow(alignments, '---'), ...body.map((slots) => writeRow(slots))].join('\n')
}

function writeCell({ content: paragraphs = [] }: MemoNode): string {
  const inline = paragraphs.flatMap(({ content = [] }, index) =>
    index === 0 ? content : [{ type: 'hardBreak' }, ...content],
  )
  return encodeTrailingSpace(writeInline(inline, { oneLine: true })).replaceAll('|', '\\|')
}
