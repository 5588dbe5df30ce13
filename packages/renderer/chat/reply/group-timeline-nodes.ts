import type { AgentBlock, TextBlock, TimelineBlock } from '../engine/agent-blocks'

export type TimelineNode =
  | { readonly kind: 'text'; readonly key: string; readonly block: TextBlock }
  | { readonly kind: 'image-generate'; readonly key: string }
  | { readonly kind: 'timeline'; readonly key: string; readonly blocks: TimelineBlock[] }

/** Each run of tool steps becomes one timeline. A questionnaire is shown above the composer, not here. */
export function groupTimelineNodes(blocks: readonly AgentBlock[]): TimelineNode[] {
  const nodes: TimelineNode[] = []
  // Counted by kind, so that a placeholder that goes leaves the keys of the others alone.
  const nextKey = (kind: TimelineNode['kind']) => `${kind}:${nodes.filter((node) => node.kind === kind).length}`
  for (const block of blocks) {
    const last = nodes.at(-1)
    if (block.kind === 'ask-user-input') continue
    if (block.kind === 'text') nodes.push({ kind: 'text', key: nextKey('text'), block })
    else if (block.kind === 'image-generate') nodes.push({ kind: block.kind, key: nextKey(block.kind) })
    else if (last?.kind === 'timeline') last.blocks.push(block)
    else nodes.push({ kind: 'timeline', key: nextKey('timeline'), blocks: [block] })
  }
  return nodes
}
