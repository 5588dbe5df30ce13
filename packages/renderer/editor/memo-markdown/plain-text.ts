import { hasMark, type MemoNode } from './memo-document'

const TEXT_BLOCKS = new Set(['paragraph', 'heading', 'codeBlock'])

function textOfLeaf({ type, text, attrs = {} }: MemoNode): string {
  if (type === 'hardBreak') return '\n'
  if (type === 'horizontalRule') return '---'
  return type?.endsWith('Math') ? `$${attrs.latex}$` : (text ?? attrs.emoji ?? attrs.alt ?? '')
}

/** Struck text keeps its marks: without them, "30~~14~~ days" would become another number. */
function textOfLine(content: readonly MemoNode[]): string {
  let text = ''
  let isStruck = false
  for (const leaf of [...content, {}]) {
    if (hasMark(leaf, 'strike') !== isStruck) text += '~~'
    isStruck = hasMark(leaf, 'strike')
    text += textOfLeaf(leaf)
  }
  return text
}

function markerOf(item: MemoNode, list: MemoNode, index: number): string {
  if (item.type === 'taskItem') return item.attrs?.checked ? '- [x] ' : '- [ ] '
  return list.type === 'orderedList' ? `${(list.attrs?.start ?? 1) + index}. ` : '- '
}

function textOfBlock(block: MemoNode): string {
  const { type = '', content = [] } = block
  if (TEXT_BLOCKS.has(type)) return textOfLine(content)
  if (content.length === 0) return textOfLeaf(block)
  const texts = content.map(textOfBlock)
  if (type === 'tableRow') return texts.join('\t')
  if (!type.endsWith('List')) return texts.join('\n')
  return content
    .map((item, index) => {
      const marker = markerOf(item, block, index)
      const indent = ' '.repeat(marker.indexOf(' ') + 1)
      return marker + texts[index]?.replaceAll('\n', `\n${indent}`)
    })
    .join('\n')
}

/** A few words from a list or a quote are just words, and a few points from within another point a list of their own. */
function withoutWrappers(blocks: readonly MemoNode[]): readonly MemoNode[] {
  const [{ type = '', content = [] } = {}, other] = blocks
  if (other !== undefined || TEXT_BLOCKS.has(type) || content.length !== 1) return blocks
  const [inner] = content
  const isWholeItem = inner?.type?.endsWith('Item') && inner.content?.length !== 1
  return isWholeItem ? blocks : withoutWrappers(content)
}

/** As in "  image", "--dry-run", "| sort" or "&& exit". */
const COMMAND_GOES_ON = /^[\s|&-]/

/**
 * What is pasted into a program that takes no formatting. A command that goes on behind a backslash keeps its lines
 * together: in a terminal, an empty one would run its first part alone.
 */
export function toPlainText(nodes: readonly MemoNode[]): string {
  const blocks = withoutWrappers(nodes)
  const texts = blocks.map(textOfBlock)
  if (blocks[0]?.type === 'tableRow') return texts.join('\n')
  return texts
    .map((text, index) => (texts[index - 1]?.endsWith('\\') && COMMAND_GOES_ON.test(text) ? text : `\n${text}`))
    .join('\n')
    .slice(1)
}
