import { useEffect, useState } from 'react'

/** Whether the window is narrower than the breakpoint; no until it was measured. */
export function useIsMobile(breakpointPx = 768): boolean {
  const [isMobile, setIsMobile] = useState(false)

  useEffect(() => {
    const query = window.matchMedia(`(max-width: ${breakpointPx - 1}px)`)
    const measure = () => setIsMobile(window.innerWidth < breakpointPx)
    measure()
    query.addEventListener('change', measure)
    return () => query.removeEventListener('change', measure)
  }, [breakpointPx])

  return isMobile
}
