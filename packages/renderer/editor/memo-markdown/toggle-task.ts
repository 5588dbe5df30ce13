import type { MemoNode } from './memo-document'
import { readMemo } from './read-memo'
import { writeMemo } from './write-memo'

function listTasks(node: MemoNode): MemoNode[] {
  const inner = node.content?.flatMap(listTasks) ?? []
  return node.type === 'taskItem' ? [node, ...inner] : inner
}

/** Ticks or unticks one of the memo's tasks, which are counted in reading order. */
export function toggleTask(markdown: string, position: number): string {
  const doc = readMemo(markdown)
  const task = listTasks(doc)[position]
  if (task !== undefined) task.attrs = { checked: !task.attrs?.checked }
  return writeMemo(doc)
}
