import type { Off } from '#shared/state/disposables'

const LAYERS = '[role="menu"], [role="listbox"], [role="dialog"], [role="alertdialog"]'
/** Within these a second press makes a double click. */
const DOUBLE_CLICK_MS = 500
const DOUBLE_CLICK_PX = 6

const PRESS_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

interface Press extends Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'> {
  /** Held weakly, and without the event, so that a page that was left is freed. */
  readonly layer: WeakRef<Element>
  readonly button: WeakRef<Element>
}

/**
 * Many people click everything twice. When the first press has closed a menu or a dialog, or opened one where they
 * press, or its button has made way for something else, the second would reach what they have not aimed at. On a menu's
 * button it would close the menu again. Nothing on the page hears of it.
 */
export function installDoubleClickGuard(target: Window = window): Off {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  let first: Press | undefined
  let isStray = false

  function swallow(event: Event): void {
    event.stopImmediatePropagation()
    event.preventDefault()
  }

  function isSecondPress({ clientX, clientY, timeStamp }: PointerEvent): boolean {
    if (first === undefined) return false
    const distance = Math.hypot(clientX - first.clientX, clientY - first.clientY)
    return timeStamp - first.timeStamp < DOUBLE_CLICK_MS && distance < DOUBLE_CLICK_PX
  }

  function onPress(event: PointerEvent): void {
    const pressed = event.target instanceof Element ? event.target : document.body
    const layer = pressed.closest(LAYERS) ?? document.body
    const button = pressed.closest('button') ?? document.body
    const isElsewhere = first?.layer.deref() !== layer || first.button.deref() !== button
    isStray = isSecondPress(event) && (isElsewhere || button.ariaHasPopup != null)
    if (isStray) {
      swallow(event)
      return
    }
    const { clientX, clientY, timeStamp } = event
    first = { clientX, clientY, timeStamp, layer: new WeakRef(layer), button: new WeakRef(button) }
  }

  target.addEventListener('pointerdown', onPress, options)
  for (const type of PRESS_EVENTS) {
    // A key press is a click without a count.
    target.addEventListener(type, (event) => isStray && event.detail > 0 && swallow(event), options)
  }
  return () => listening.abort()
}
