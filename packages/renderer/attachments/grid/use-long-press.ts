import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react'

const LONG_PRESS_DELAY_MS = 450
const LONG_PRESS_MOVE_THRESHOLD_PX = 8

/** Returns the element's handlers. The click that ends a long press never reaches the element's content. */
export function useLongPress(onLongPress: () => void, { disabled }: { disabled: boolean }) {
  const hasFired = useRef(false)
  const press = useRef<AbortController | null>(null)
  useEffect(() => () => press.current?.abort(), [])

  return {
    onPointerDown({ button, pointerType, ctrlKey, clientX: x, clientY: y }: PointerEvent) {
      hasFired.current = false
      press.current?.abort()
      // Control and a click is the secondary click on macOS.
      if (disabled || button !== 0 || (pointerType === 'mouse' && ctrlKey)) return
      const current = new AbortController()
      press.current = current
      const cancel = () => current.abort()
      const timer = setTimeout(() => {
        cancel()
        hasFired.current = true
        onLongPress()
      }, LONG_PRESS_DELAY_MS)
      current.signal.addEventListener('abort', () => clearTimeout(timer))

      const options = { capture: true, signal: current.signal }
      for (const type of ['pointerup', 'pointercancel', 'contextmenu']) document.addEventListener(type, cancel, options)
      document.addEventListener(
        'pointermove',
        ({ clientX, clientY }) => Math.hypot(clientX - x, clientY - y) > LONG_PRESS_MOVE_THRESHOLD_PX && cancel(),
        options,
      )
    },

    onClickCapture(event: MouseEvent) {
      // The keyboard's clicks have the count 0.
      if (!hasFired.current || event.detail === 0) return
      hasFired.current = false
      event.preventDefault()
      event.stopPropagation()
    },
  }
}
