import { type RefObject, useEffect, useState } from 'react'
import { flushSync } from 'react-dom'

export interface SelectedRows {
  readonly first: number
  readonly last: number
}

function findSelectedRows(list: HTMLElement | null): SelectedRows | null {
  const selection = getSelection()
  // A click may begin what a click with Shift ends, further down.
  if (list === null || selection === null || selection.rangeCount === 0) return null
  const range = selection.getRangeAt(0)
  if (!range.intersectsNode(list)) return null
  const rows = Array.from(list.children).filter((row) => row instanceof HTMLElement)
  const indexOf = (end: Node) => rows.find((row) => row.contains(end))?.dataset.index
  return { first: Number(indexOf(range.startContainer) ?? 0), last: Number(indexOf(range.endContainer) ?? Infinity) }
}

/**
 * Where the selected text begins and ends in a long list, whose rows are its children and have a `data-index`. All rows
 * between have to be rendered: a copy lacks the others.
 */
export function useSelectedRows(list: RefObject<HTMLElement | null>): SelectedRows | null {
  const [selected, setSelected] = useState<SelectedRows | null>(null)
  useEffect(() => {
    function update(): void {
      const next = findSelectedRows(list.current)
      setSelected((rows) => (rows?.first === next?.first && rows?.last === next?.last ? rows : next))
    }
    // Who copies at once would be faster than the rows.
    const updateNow = () => flushSync(update)
    document.addEventListener('selectionchange', update)
    document.addEventListener('copy', updateNow, true)
    return () => {
      document.removeEventListener('selectionchange', update)
      document.removeEventListener('copy', updateNow, true)
    }
  }, [list])
  return selected
}
