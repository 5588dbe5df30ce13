import { Extension } from '@tiptap/core'
import type { Fragment, Node, Slice } from '@tiptap/pm/model'
import { Plugin } from '@tiptap/pm/state'

function leafText({ type, attrs }: Node): string {
  if (type.name === 'hardBreak') return '\n'
  if (type.name === 'horizontalRule') return '---'
  return type.name.endsWith('Math') ? `$${attrs.latex}$` : (attrs.emoji ?? attrs.alt ?? '')
}

function markerOf(item: Node, list: Node, index: number): string {
  if (item.type.name === 'taskItem') return item.attrs.checked ? '[x] ' : '[ ] '
  return list.type.name === 'orderedList' ? `${list.attrs.start + index}. ` : '- '
}

function textOfBlock(block: Node): string {
  if (block.isTextblock) return block.textBetween(0, block.content.size, '', leafText)
  if (block.isLeaf) return leafText(block)
  const texts = block.children.map(textOfBlock)
  if (block.type.name === 'tableRow') return texts.join('\t')
  if (!block.type.name.endsWith('List')) return texts.join('\n')
  return block.children
    .map((item, index) => {
      const marker = markerOf(item, block, index)
      return marker + texts[index]?.replaceAll('\n', `\n${' '.repeat(marker.length)}`)
    })
    .join('\n')
}

/** A few words from a list or a quote are just words. */
function onlyTextblock({ childCount, firstChild }: Fragment): Node | null {
  if (childCount !== 1 || firstChild === null) return null
  return firstChild.isTextblock ? firstChild : onlyTextblock(firstChild.content)
}

/** What is pasted into a program that takes no formatting. */
export function toPlainText({ content }: Slice): string {
  const only = onlyTextblock(content)
  if (only !== null) return textOfBlock(only)
  const separator = content.firstChild?.type.name === 'tableRow' ? '\n' : '\n\n'
  return content.content.map(textOfBlock).join(separator)
}

export const plainTextCopy = Extension.create({
  name: 'plainTextCopy',
  // Above the framework's own, which separates the items of a list by up to seven line breaks.
  priority: 200,
  addProseMirrorPlugins: () => [new Plugin({ props: { clipboardTextSerializer: toPlainText } })],
})
