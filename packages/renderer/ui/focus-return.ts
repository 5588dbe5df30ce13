import { type RefObject, useRef } from 'react'

const DIALOG = '[role="dialog"], [role="alertdialog"]'

/** Where the focus belongs when a confirmation closes: a menu item is gone by then, so its menu's button gets it. */
export function resolveFocusReturnTarget(): HTMLElement | null {
  const { activeElement, body } = document
  // The body stands for no focus. As a target it would hand the focus to the first control of the page.
  const focused = activeElement instanceof HTMLElement && activeElement !== body ? activeElement : null
  const labelledBy = focused?.closest('[role="menu"]')?.getAttribute('aria-labelledby') ?? ''
  for (const id of labelledBy.split(/\s+/)) {
    const element = id === '' ? null : document.getElementById(id)
    const opensMenu = ['menu', 'true'].includes(element?.getAttribute('aria-haspopup') ?? '')
    if (element instanceof HTMLButtonElement && opensMenu) return element
  }
  return focused
}

/** A menu or popover keeps the focus until its exit animation has ended, and then hands it back. */
export function isInClosingPopup(element: Element | null): boolean {
  return element?.closest(':is([data-slot="popover-content"], [role="menu"]):not([data-open])') != null
}

/** Nothing has taken the focus from a menu or popover that is closing. */
export function isFocusFree(): boolean {
  const { activeElement, body } = document
  return activeElement === null || activeElement === body || isInClosingPopup(activeElement)
}

/**
 * Where the focus goes when a menu or popover closes. Null stands for its button. A dialog that the menu has opened, or a
 * text that the user has clicked meanwhile, keeps the focus.
 */
export function returnFocusTo(find: () => HTMLElement | null): () => HTMLElement | boolean {
  return () => isFocusFree() && (find() ?? true)
}

/** The rows of the list around a row or its menu button: those after it, then those before it, the nearest first. */
export function listNeighbours(element: HTMLElement): HTMLElement[] {
  const rows = element
    .closest('[data-rows]')
    ?.querySelectorAll<HTMLElement>(':is(a[href], button):not([aria-haspopup])')
  const all = [...(rows ?? [])]
  const after = all.filter((row) => element.compareDocumentPosition(row) & Node.DOCUMENT_POSITION_FOLLOWING)
  return [...after, ...all.slice(0, all.length - after.length).reverse()]
}

/**
 * Props of a dialog's popup: the target is settled when the dialog opens and gets the focus when it closes. If it is gone
 * by then, because the dialog has deleted what it belonged to, `findOther` finds another one, or else its neighbour in
 * the list gets it.
 */
export function useFocusReturn(
  returnFocusRef?: RefObject<HTMLElement | null>,
  findOther?: () => HTMLElement | undefined,
) {
  const target = useRef<HTMLElement | null>(null)
  const neighbours = useRef<readonly HTMLElement[]>([])
  const dialogs = useRef<readonly Element[]>([])
  return {
    initialFocus() {
      target.current = returnFocusRef?.current ?? resolveFocusReturnTarget()
      neighbours.current = target.current === null ? [] : listNeighbours(target.current)
      dialogs.current = [...document.querySelectorAll(DIALOG)]
      return true
    },
    finalFocus() {
      // While this one fades away, somebody may already type into the next.
      const current = document.activeElement?.closest(DIALOG)
      if (current && !dialogs.current.includes(current)) return false
      if (target.current?.isConnected) return target.current
      return findOther?.() ?? neighbours.current.find(({ isConnected }) => isConnected) ?? false
    },
  }
}
