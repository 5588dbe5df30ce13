import { createExternalStore } from '#renderer/foundation/browser/external-store'

/** The side panel's widths in pixels, where a panel gives none of its own. */
export const WORKSPACE_PANEL_SIZES = { width: 380, minWidth: 320, maxWidth: 560 } as const

/** True while a column animates open or closed: expensive layouts keep their width until it has settled. */
export const workspaceWidthFrozen = createExternalStore(false)

/** True while the user drags a column edge. */
export const workspaceWidthTracking = createExternalStore(false)

/** The navigation's widths while it animates open or closed. The content's width changes by `from - to`. */
export const navigationToggleTransition = createExternalStore<{ from: number; to: number } | null>(null)

const animatingColumns = new Set<string>()

export function setColumnAnimating(column: string, isAnimating: boolean): void {
  if (isAnimating) animatingColumns.add(column)
  else animatingColumns.delete(column)
  workspaceWidthFrozen.set(animatingColumns.size > 0)
}
