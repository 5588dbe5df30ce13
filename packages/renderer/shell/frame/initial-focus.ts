const CANDIDATES = 'button, a[href], input, textarea, select, [tabindex="0"], [contenteditable="true"]'
const HEADER_TOGGLE = '[data-workspace-header-controls] [data-sidebar-toggle]'

function isFocusable(element: HTMLElement): boolean {
  return (
    element.isConnected &&
    (element.tabIndex >= 0 || element.isContentEditable) &&
    element.closest('[inert], [hidden], [aria-hidden="true"]') === null &&
    !element.matches(':disabled, [tabindex="-1"]') &&
    element.getClientRects().length > 0 &&
    getComputedStyle(element).visibility !== 'hidden'
  )
}

/** What is on screen of the element, and not clipped away by an ancestor; null when that is nothing. */
export function visibleBoxOf(element: Element) {
  const box = element.getBoundingClientRect()
  const { clientWidth, clientHeight } = document.documentElement
  let [left, right] = [Math.max(box.left, 0), Math.min(box.right, clientWidth)]
  let [top, bottom] = [Math.max(box.top, 0), Math.min(box.bottom, clientHeight)]
  for (let parent = element.parentElement; parent && left < right && top < bottom; parent = parent.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(parent)
    const clip = parent.getBoundingClientRect()
    if (overflowX !== 'visible') [left, right] = [Math.max(left, clip.left), Math.min(right, clip.right)]
    if (overflowY !== 'visible') [top, bottom] = [Math.max(top, clip.top), Math.min(bottom, clip.bottom)]
  }
  return left < right && top < bottom ? { x: left, y: top, width: right - left, height: bottom - top } : null
}

export function isElementVisible(element: HTMLElement): boolean {
  return isFocusable(element) && visibleBoxOf(element) !== null
}

export function listFocusableElements(root: ParentNode): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(CANDIDATES)].filter(isFocusable)
}

/** Focuses the header's sidebar toggle, or else the first visible control. */
export function focusInitialTarget(root: ParentNode = document): void {
  const toggle = [...root.querySelectorAll<HTMLElement>(HEADER_TOGGLE)].find(isElementVisible)
  const target = toggle ?? listFocusableElements(root).find(isElementVisible)
  target?.focus({ preventScroll: true })
}
