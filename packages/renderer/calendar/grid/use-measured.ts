/*
 * Measures an element before the first paint and on each resize, and keeps the size in both a ref
 * and state, where only the state causes a render.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'

interface Size {
  readonly width: number
  readonly height: number
}

/** A value derived from an element's size; null in the first render. A resize re-renders only when the value changes. */
export function useMeasured<Value>(ref: RefObject<HTMLElement | null>, derive: (size: Size) => Value): Value | null {
  const [size, setSize] = useState<Size | null>(null)
  const latestDerive = useRef(derive)
  const latestSize = useRef(size)

  // Keeps the observer on the newest `derive` without reconnecting it after each render.
  useEffect(() => {
    latestDerive.current = derive
  })

  useLayoutEffect(() => {
    const element = ref.current
    if (element === null) return
    const measure = () => {
      const next = { width: element.clientWidth, height: element.clientHeight }
      const last = latestSize.current
      latestSize.current = next
      // Compared by identity, so `derive` should return a primitive or a stable object; a fresh
      // object would re-render on each measurement.
      if (last === null || latestDerive.current(last) !== latestDerive.current(next)) setSize(next)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [ref])

  // The ref may be newer than the state, since sizes that left the value unchanged were not stored
  // there.
  return size && derive(latestSize.current ?? size)
}
