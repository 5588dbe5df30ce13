import type { JSONContent } from '@tiptap/core'

/** A node of a memo in the editor's JSON form. */
export type MemoNode = JSONContent
export type MemoMark = NonNullable<JSONContent['marks']>[number]

/** In the order of the editor's schema. */
export const MARK_ORDER = ['link', 'bold', 'code', 'italic', 'strike', 'underline', 'unlinked'] as const

export function markKey({ type, attrs }: MemoMark): string {
  return type === 'link' ? JSON.stringify([attrs?.href, attrs?.title || null]) : type
}

export function marksKey({ marks = [] }: MemoNode): string {
  return marks.map(markKey).join()
}

export function hasMark({ marks }: MemoNode, type: string): boolean {
  return marks?.some((mark) => mark.type === type) ?? false
}

export function withMarks({ marks: _, ...node }: MemoNode, marks: MemoMark[]): MemoNode {
  return marks.length === 0 ? node : { ...node, marks }
}

/** Adds an inline node, joining text to the text before it when both have the same marks. */
export function appendInline(nodes: MemoNode[], node: MemoNode): void {
  if (node.type === 'text' && !node.text) return
  const last = nodes.at(-1)
  if (node.type === 'text' && last?.type === 'text' && marksKey(last) === marksKey(node)) {
    nodes[nodes.length - 1] = { ...last, text: `${last.text}${node.text}` }
  } else {
    nodes.push(node)
  }
}

export function createNode(type: string, content: MemoNode[], attrs?: MemoNode['attrs']): MemoNode {
  return { type, ...(attrs && { attrs }), ...(content.length > 0 && { content }) }
}

export function textOf(node: MemoNode): string {
  return node.text ?? node.content?.map(textOf).join('') ?? ''
}

export function replaceNonBreakingSpaces(text: string): string {
  return text.replaceAll('\u00A0', ' ')
}
