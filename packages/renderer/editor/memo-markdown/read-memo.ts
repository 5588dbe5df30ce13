/*
 * Reads memo markdown into a document tree. The lines are first scanned into blocks, then the link
 * definitions in use are taken out of the top-level paragraphs, and only then is the text in the
 * blocks read, because a link may stand before its definition. Quotes, lists and tables are read
 * recursively or cell by cell, with the references or the known paragraphs handed down in a
 * context. Several steps fit the result to the editor: mixed lists are split, images leave their
 * paragraphs and extra blank lines become empty paragraphs.
 */
import {
  type LinkTarget,
  matchReferenceDefinition,
  normalizeLabel,
  splitLines,
} from '#renderer/markdown/syntax/block-lines'
import {
  type BlockGrammar,
  type ScannedBlock,
  type ScannedItem,
  scanBlocks,
} from '#renderer/markdown/syntax/scan-blocks'
import { scanDisplayMath } from '#renderer/markdown/syntax/scan-math'
import { assertNever } from '#shared/state/assert-never'
import { appendInline, createNode, hasMark, type MemoNode, replaceNonBreakingSpaces } from './memo-document'
import { toPlainText } from './plain-text'
import { type LinkReferences, readInline } from './read-inline'

type Block = ScannedBlock<MemoNode>

const GRAMMAR: BlockGrammar<MemoNode> = {
  classicForms: true,
  scanCustom(lines, index) {
    const formula = scanDisplayMath(lines, index)
    return formula && { node: { type: 'blockMath', attrs: { latex: formula.latex } }, end: formula.end }
  },
}

/** Paragraphs by their source. Who reads a long text after each change need not read, or write, all of them again. */
export type KnownParagraphs = Map<string, MemoNode[]>

interface Context {
  readonly references?: LinkReferences
  readonly known?: KnownParagraphs
}

/** Reads memo markdown into a document that the editor's schema accepts. It needs neither an editor nor a page. */
export function readMemo(markdown: string, known?: KnownParagraphs): MemoNode {
  const lines = splitLines(markdown)
  const blocks = scanBlocks(lines, GRAMMAR)
  // One block that is nested too deeply, wherever it is, turns the whole memo into plain
  // paragraphs, one for each line.
  if (blocks.some(isTooDeep))
    return createNode(
      'doc',
      lines.map((line) => createNode('paragraph', plainText(line))),
    )

  // With link definitions in play, the same paragraph source can read differently once a
  // definition elsewhere changes. Paragraphs known by their source alone are therefore left out in
  // that case.
  const context = markdown.includes(']:') ? { references: takeUsedReferences(blocks, markdown) } : { known }
  // Before the first block no blank line serves as a separator, so two of them already make an
  // empty paragraph. readBlocks skips this count for its first block.
  const leading = emptyParagraphs((blocks[0]?.blankLinesBefore ?? 0) / 2)
  return createNode('doc', orEmptyParagraph([...leading, ...readBlocks(blocks, context)]))
}

export function markdownToPlainText(markdown: string): string {
  return toPlainText(readMemo(markdown).content ?? [])
}

/**
 * Quotes and lists have to be searched, because the kind is set on the inner block and not on
 * those around it.
 */
function isTooDeep(block: Block): boolean {
  if (block.kind === 'quote') return block.blocks.some(isTooDeep)
  return block.kind === 'list' ? block.items.some(({ blocks }) => blocks.some(isTooDeep)) : block.kind === 'too-deep'
}

/** Takes the link definitions that the text uses out of their paragraphs. Unused ones and footnotes stay text. */
function takeUsedReferences(blocks: readonly Block[], markdown: string): LinkReferences {
  // Brackets followed by ":" do not count, or each definition would mention itself. Labels with
  // "^" are left out, which keeps footnotes as text.
  const mentions = new Set(
    Array.from(markdown.matchAll(/\[([^[\]\\`$^]+)\](?![:(])/g), ([, label = '']) => normalizeLabel(label)),
  )
  const references = new Map<string, LinkTarget>()
  for (const block of blocks) {
    if (block.kind !== 'paragraph') continue
    const kept = block.text.split('\n').filter((line) => {
      const definition = matchReferenceDefinition(line)
      const key = normalizeLabel(definition?.label ?? '')
      // The first definition of a label wins, and a later one stays in the text.
      if (definition === null || !mentions.has(key) || references.has(key)) return true
      references.set(key, definition.target)
      return false
    })
    // Changes the scanned block in place, so this has to run before readBlocks.
    block.text = kept.join('\n')
  }
  return references
}

const plainText = (text: string): MemoNode[] =>
  text === '' ? [] : [{ type: 'text', text: replaceNonBreakingSpaces(text) }]
/**
 * Array.from cuts off fractions and takes a negative length as zero, and the callers rely on it.
 * Between two blocks, three blank lines give (3 - 1) / 2 = 1 empty paragraph, two give 0.5 and so
 * none, and zero gives -0.5 and so none.
 */
const emptyParagraphs = (count: number): MemoNode[] => Array.from({ length: count }, () => ({ type: 'paragraph' }))
const orEmptyParagraph = (nodes: MemoNode[]) => (nodes.length > 0 ? nodes : emptyParagraphs(1))

/** Every two blank lines beyond the first are an empty paragraph. */
function readBlocks(blocks: readonly Block[], context: Context): MemoNode[] {
  return blocks.flatMap((block, index) => [
    ...emptyParagraphs(index === 0 ? 0 : (block.blankLinesBefore - 1) / 2),
    ...readBlock(block, context),
  ])
}

function readBlock(block: Block, context: Context): MemoNode[] {
  const readText = (source: string) => readInline(replaceNonBreakingSpaces(source), context.references)
  switch (block.kind) {
    case 'paragraph':
    case 'too-deep': {
      // A hit returns the very array that was stored, so its nodes must not be changed in place by
      // whoever receives them.
      const nodes = context.known?.get(block.text) ?? splitAtImages(readText(block.text))
      context.known?.set(block.text, nodes)
      return nodes
    }
    case 'heading':
      // Only paragraphs are split at images. In a heading or a table cell an image stays in its
      // line.
      return [createNode('heading', readText(block.text), { level: block.depth })]
    case 'code':
      return [createNode('codeBlock', plainText(block.value), { language: block.info || null })]
    case 'rule':
      return [{ type: 'horizontalRule' }]
    case 'quote':
      return [createNode('blockquote', orEmptyParagraph(readBlocks(block.blocks, context)))]
    case 'list':
      if (block.start === null) return readBulletLists(block.items, context)
      return [
        createNode(
          'orderedList',
          block.items.map((item) => readNumberedItem(item, context)),
          { start: block.start },
        ),
      ]
    case 'table': {
      // The header is row 0, which decides between header cells and ordinary ones below.
      const rows = [block.header, ...block.rows].map((cells, row) => {
        const content = cells.map((cell, column) => {
          const paragraph = createNode('paragraph', readText(cell))
          return createNode(row === 0 ? 'tableHeader' : 'tableCell', [paragraph], { align: block.align[column] })
        })
        return createNode('tableRow', content)
      })
      return [createNode('table', rows)]
    }
    case 'custom':
      return [block.node]
    default:
      return assertNever(block)
  }
}

/** An item always begins with a paragraph. */
function readItemContent(blocks: readonly Block[], context: Context): MemoNode[] {
  const content = readBlocks(blocks, context)
  // In "- - a" the outer item holds only a list, so an empty paragraph goes in front. The same
  // happens when an item begins with an image that has become a block.
  return content[0]?.type === 'paragraph' ? content : [{ type: 'paragraph' }, ...content]
}

/** Markdown may mix tasks and bullets in one list. The editor has a list for each. */
function readBulletLists(items: readonly ScannedItem<MemoNode>[], context: Context): MemoNode[] {
  const lists: { type: string; content: MemoNode[] }[] = []
  for (const { checked, blocks } of items) {
    const content = readItemContent(blocks, context)
    const type = checked === undefined ? 'bulletList' : 'taskList'
    // A new list starts at each change of kind, which keeps the order: a task, a bullet and
    // another task give three lists.
    if (lists.at(-1)?.type !== type) lists.push({ type, content: [] })
    lists
      .at(-1)
      ?.content.push(
        checked === undefined ? createNode('listItem', content) : createNode('taskItem', content, { checked }),
      )
  }
  return lists
}

/** The editor has no numbered tasks, so the box of one stays text. */
function readNumberedItem({ checked, blocks }: ScannedItem<MemoNode>, context: Context): MemoNode {
  const content = readItemContent(blocks, context)
  if (checked !== undefined) {
    const line = plainText(checked ? '[x] ' : '[ ] ')
    for (const node of content[0]?.content ?? []) appendInline(line, node)
    // Puts a new paragraph into this item's own array. The old one may belong to the known
    // paragraphs and stays as it was.
    content[0] = createNode('paragraph', line)
  }
  return createNode('listItem', content)
}

const isBlockImage = (node: MemoNode) => node.type === 'inlineImage' && !hasMark(node, 'link')

/** A paragraph is cut at each image, which becomes a block. A linked image stays in its line to keep the link. */
function splitAtImages(nodes: MemoNode[]): MemoNode[] {
  // An empty list of nodes goes on to the loop and gives no block, so a paragraph whose lines were
  // all link definitions disappears.
  if (nodes.length > 0 && !nodes.some(isBlockImage)) return [createNode('paragraph', nodes)]
  const blocks: MemoNode[] = []
  let line: MemoNode[] = []
  // Ends the text collected before an image or at the end. A break next to the image only put it
  // on a line of its own, so "a", a break, an image, a break and "d" become a paragraph, an image
  // and a paragraph. Text of blanks alone gives no paragraph.
  function endLine(): void {
    if (line.at(-1)?.type === 'hardBreak') line.pop()
    if (line.some(({ type, text }) => (type === 'text' ? text?.trim() : type !== 'hardBreak')))
      blocks.push(createNode('paragraph', line))
    line = []
  }
  for (const node of nodes) {
    if (isBlockImage(node)) {
      endLine()
      blocks.push({ type: 'image', attrs: node.attrs })
    } else if (line.length > 0 || node.type !== 'hardBreak') {
      line.push(node)
    }
  }
  endLine()
  return blocks
}
