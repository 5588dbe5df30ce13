import { BARE_URL } from '#renderer/markdown/syntax/bare-url'
import { appendInline, hasMark, type MemoNode } from './memo-document'

export function isBareUrl(text: string): boolean {
  return BARE_URL.exec(text)?.[0] === text
}

/** Makes links of the web addresses in plain text, as the editor does while they are typed. */
export function linkBareUrls(nodes: readonly MemoNode[]): MemoNode[] {
  const linked: MemoNode[] = []
  for (const node of nodes) {
    const mayHoldUrl = node.text?.includes('://') && !hasMark(node, 'link') && !hasMark(node, 'code')
    if (!mayHoldUrl) appendInline(linked, node)
    else
      node.text?.split(BARE_URL).forEach((text, index) => {
        const link = { type: 'link', attrs: { href: text, title: null } }
        appendInline(
          linked,
          index % 2 === 0 ? { ...node, text } : { ...node, text, marks: [link, ...(node.marks ?? [])] },
        )
      })
  }
  return linked
}
