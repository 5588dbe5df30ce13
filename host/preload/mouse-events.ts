import type { IpcRenderer } from './ipc-renderer'

const BUTTONS = ['left', 'middle', 'right']
const MULTI_CLICK_MS = 500
const MULTI_CLICK_DISTANCE = 4

/** The browser derives these from a press or a release. */
const DERIVED_EVENTS = ['mousedown', 'mouseup', 'click', 'auxclick', 'dblclick']

/** Lets the core intercept presses and releases. Each request blocks the page, so moves are not offered. */
export function offerMouseEvents(ipcRenderer: IpcRenderer): void {
  let isWatched = false
  let isWithheld = false
  let lastPress: Pick<PointerEvent, 'button' | 'timeStamp' | 'clientX' | 'clientY'> | undefined
  let clickCount = 0

  // Pointer events carry no click count.
  function countPress({ button, timeStamp, clientX, clientY }: PointerEvent): void {
    const isRepeat =
      lastPress?.button === button &&
      timeStamp - lastPress.timeStamp <= MULTI_CLICK_MS &&
      Math.hypot(clientX - lastPress.clientX, clientY - lastPress.clientY) <= MULTI_CLICK_DISTANCE
    clickCount = isRepeat ? clickCount + 1 : 1
    // The event itself would keep its page's elements alive.
    lastPress = { button, timeStamp, clientX, clientY }
  }

  function offer(event: PointerEvent): void {
    const isPress = event.type === 'pointerdown'
    if (isPress) isWithheld = false
    if (!isWatched || !event.isTrusted || event.pointerType !== 'mouse') return
    if (isPress) countPress(event)
    const { clientX: x, clientY: y, button } = event
    const mouse = { type: isPress ? 'mouseDown' : 'mouseUp', x, y, button: BUTTONS[button], clickCount }
    if (!ipcRenderer.sendSync('-mouse', mouse)) return
    isWithheld = true
    event.stopImmediatePropagation()
  }

  function withhold(event: Event): void {
    // A click made with the keyboard or by a script has no count.
    if (!isWithheld || !(event instanceof MouseEvent) || event.detail === 0) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  // Added before the core asks for them, so that they run before the page's own listeners.
  window.addEventListener('pointerdown', offer, true)
  window.addEventListener('pointerup', offer, true)
  for (const name of DERIVED_EVENTS) window.addEventListener(name, withhold, true)
  ipcRenderer.once('-watch-mouse', () => {
    isWatched = true
  })
}
