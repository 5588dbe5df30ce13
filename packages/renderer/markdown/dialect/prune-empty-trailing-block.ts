import type { BlockNode } from './document-tree'

/** Removes the bare "#", ">" or "-" with which a reply ends while its next block is still on the way. */
export function pruneEmptyTrailingBlock(block: BlockNode): BlockNode | undefined {
  if (block.type === 'heading') return block.children.length === 0 ? undefined : block
  if (block.type === 'blockquote') {
    const children = pruneLastBlock(block.children)
    if (children.length === 0) return undefined
    return children === block.children ? block : { ...block, children }
  }
  if (block.type !== 'list') return block

  const last = block.items.at(-1)
  if (last === undefined) return undefined
  const children = pruneLastBlock(last.children)
  if (children.length > 0 && children === last.children) return block
  const items = children.length === 0 ? block.items.slice(0, -1) : block.items.with(-1, { ...last, children })
  return items.length === 0 ? undefined : { ...block, items }
}

/** Returns the same array when nothing is pruned. */
export function pruneLastBlock(blocks: BlockNode[]): BlockNode[] {
  const last = blocks.at(-1)
  const pruned = last && pruneEmptyTrailingBlock(last)
  if (pruned === last) return blocks
  return pruned === undefined ? blocks.slice(0, -1) : blocks.with(-1, pruned)
}
