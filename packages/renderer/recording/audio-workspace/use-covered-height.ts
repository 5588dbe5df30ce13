import { useEffect, useRef, useState } from 'react'

const CLOSED_CAPSULE_PX = 56
const MARGIN_PX = 40
/** The capsule's height is animated; the transcript needs only its final value. */
const SETTLE_MS = 100

/** How much of the pane's bottom the capsule with this ref hides, with a margin. */
export function useCoveredHeight() {
  const ref = useRef<HTMLElement>(null)
  const [height, setHeight] = useState(CLOSED_CAPSULE_PX)
  useEffect(() => {
    const capsule = ref.current
    if (capsule === null) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const observer = new ResizeObserver(() => {
      clearTimeout(timer)
      timer = setTimeout(() => setHeight(capsule.offsetHeight), SETTLE_MS)
    })
    observer.observe(capsule)
    return () => {
      observer.disconnect()
      clearTimeout(timer)
    }
  }, [])
  return { ref, coveredHeight: height + MARGIN_PX }
}
