/** What the browser derives from a press. */
const EVENTS = ['pointerup', 'mousedown', 'mouseup', 'click', 'auxclick', 'dblclick', 'contextmenu']

/**
 * Returns the element that makes this point move the window. As in Electron, whatever lies on top does not count: of all
 * boxes around the point that have an `app-region`, the last one in the order of the tree decides.
 */
function findDragArea(x: number, y: number): Element | undefined {
  let area: Element | undefined
  for (const element of document.querySelectorAll('*')) {
    const { left, right, top, bottom } = element.getBoundingClientRect()
    if (x < left || x >= right || y < top || y >= bottom) continue
    const style = getComputedStyle(element)
    const region = style.getPropertyValue('app-region')
    if (style.visibility !== 'visible' || (region !== 'drag' && region !== 'no-drag')) continue
    area = region === 'drag' ? element : undefined
  }
  return area
}

/** Withholds presses on the areas that move a window without a title bar: no page ever sees them. */
export function withholdDragAreas(): void {
  let isWithheld = false

  window.addEventListener(
    'pointerdown',
    (event) => {
      if (!event.isTrusted || event.pointerType !== 'mouse') return
      const area = findDragArea(event.clientX, event.clientY)
      isWithheld = area !== undefined
      if (!isWithheld) return
      console.debug('This press moves the window, because of', area)
      event.stopImmediatePropagation()
    },
    true,
  )
  function withhold(event: Event): void {
    // A click made with the keyboard or by a script has no count.
    const isPointer = event instanceof MouseEvent && (event.type !== 'click' || event.detail > 0)
    if (!isWithheld || !event.isTrusted || !isPointer) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const name of EVENTS) window.addEventListener(name, withhold, true)
}
