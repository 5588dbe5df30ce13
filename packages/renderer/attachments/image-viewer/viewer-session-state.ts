/** Ids of images that were withdrawn. A higher revision means a new withdrawal. */
export interface Retirements {
  readonly ids: readonly string[]
  readonly revision: number
}

export const NO_RETIREMENTS: Retirements = { ids: [], revision: 0 }

export function nextFileIdRevision(previous: Retirements, ids: readonly string[]): Retirements {
  if (JSON.stringify(previous.ids) === JSON.stringify(ids)) return previous
  return { ids, revision: previous.revision + (ids.length > 0 ? 1 : 0) }
}

export interface ViewerSessionState {
  readonly activeId: string | null
  readonly retirements: Retirements
  /** How often the open image was withdrawn. */
  readonly notices: number
}

/** Closes an image that was withdrawn or has left the items. */
export function reconcileViewerSession(
  state: ViewerSessionState,
  items: readonly { readonly id: string }[],
  retirements: Retirements,
): ViewerSessionState {
  const { activeId, notices } = state
  const isWithdrawn =
    activeId !== null && retirements.revision > state.retirements.revision && retirements.ids.includes(activeId)
  if (isWithdrawn) return { activeId: null, retirements, notices: notices + 1 }
  if (activeId !== null && !items.some(({ id }) => id === activeId)) return { activeId: null, retirements, notices }
  return retirements.revision === state.retirements.revision ? state : { ...state, retirements }
}
