export interface AttachmentSelection {
  readonly mode: 'default' | 'select'
  readonly selectedIds: ReadonlySet<string>
  readonly pendingDeleteIds: ReadonlySet<string>
  readonly confirmingIds: readonly string[]
  /** What a failed deletion goes back to. */
  readonly deleteSnapshot: Pick<AttachmentSelection, 'mode' | 'selectedIds' | 'confirmingIds'> | null
}

export type SelectionAction =
  | { readonly type: 'enterSelectMode' | 'exitSelectMode' | 'requestDeleteMany' | 'clearConfirming' }
  | { readonly type: 'enterSelectWith' | 'toggleSelection' | 'requestDeleteOne'; readonly id: string }
  | { readonly type: 'selectAll' | 'beginDelete'; readonly ids: readonly string[] }
  | { readonly type: 'finishDelete' | 'restoreDeleteFailure' }

export const NO_SELECTION: AttachmentSelection = {
  mode: 'default',
  selectedIds: new Set(),
  pendingDeleteIds: new Set(),
  confirmingIds: [],
  deleteSnapshot: null,
}

export function attachmentSelectionReducer(state: AttachmentSelection, action: SelectionAction): AttachmentSelection {
  const { mode, selectedIds, confirmingIds } = state
  const selected = [...selectedIds]
  const select = (ids: readonly string[]): AttachmentSelection => ({
    ...state,
    selectedIds: new Set(ids),
    mode: ids.length > 0 ? 'select' : 'default',
  })

  switch (action.type) {
    case 'enterSelectMode':
      return { ...state, mode: 'select' }
    case 'exitSelectMode':
      return select([])
    case 'enterSelectWith':
      return select([action.id])
    case 'toggleSelection':
      return select(selectedIds.has(action.id) ? selected.filter((id) => id !== action.id) : [...selected, action.id])
    case 'selectAll':
      return action.ids.length === selectedIds.size && action.ids.every((id) => selectedIds.has(id))
        ? state
        : select(action.ids)
    case 'requestDeleteOne':
      return { ...state, confirmingIds: [action.id] }
    case 'requestDeleteMany':
      return { ...state, confirmingIds: selected }
    case 'clearConfirming':
      return { ...state, confirmingIds: [] }
    case 'beginDelete':
      if (action.ids.length === 0) return state
      return {
        ...select(selected.filter((id) => !action.ids.includes(id))),
        pendingDeleteIds: new Set([...state.pendingDeleteIds, ...action.ids]),
        confirmingIds: [],
        deleteSnapshot: { mode, selectedIds, confirmingIds },
      }
    case 'finishDelete':
      return { ...state, pendingDeleteIds: new Set(), deleteSnapshot: null }
    case 'restoreDeleteFailure':
      return { ...state, ...state.deleteSnapshot, pendingDeleteIds: new Set(), deleteSnapshot: null }
  }
}
