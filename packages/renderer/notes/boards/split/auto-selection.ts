import { useEffect, useRef } from 'react'

interface AutoSelectionInput {
  readonly rowIds: readonly string[]
  readonly selectedId: string | undefined
  readonly scopeKey: string
  readonly lastScopeKey: string | undefined
  readonly previousRowIds: readonly string[]
}

/**
 * A new list selects its first note, and a note that leaves the list hands the selection to its neighbour. Null means
 * that nothing changes; a decision without an id clears the selection.
 */
export function resolveBoardAutoSelection(input: AutoSelectionInput): { noteId: string | undefined } | null {
  const { rowIds, selectedId, scopeKey, lastScopeKey, previousRowIds } = input
  if (selectedId !== undefined && rowIds.includes(selectedId)) return null
  if (scopeKey !== lastScopeKey) return rowIds.length === 0 ? null : { noteId: rowIds[0] }
  const position = selectedId === undefined ? -1 : previousRowIds.indexOf(selectedId)
  if (position === -1) return null
  const listed = new Set(rowIds)
  const isListed = (id: string) => listed.has(id)
  return {
    noteId: previousRowIds.slice(position + 1).find(isListed) ?? previousRowIds.slice(0, position).findLast(isListed),
  }
}

/** `rowIds` is null until the list has loaded. */
export function useBoardAutoSelect(
  rowIds: readonly string[] | null,
  selectedId: string | undefined,
  scopeKey: string,
  onSelect: (noteId: string | undefined) => void,
): void {
  const last = useRef<{ scopeKey: string; rowIds: readonly string[] }>(null)
  useEffect(() => {
    if (rowIds === null) return
    const { scopeKey: lastScopeKey, rowIds: previousRowIds = [] } = last.current ?? {}
    const decision = resolveBoardAutoSelection({ rowIds, selectedId, scopeKey, lastScopeKey, previousRowIds })
    last.current = { scopeKey, rowIds }
    if (decision !== null) onSelect(decision.noteId)
  }, [rowIds, selectedId, scopeKey, onSelect])
}
