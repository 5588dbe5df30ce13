import { useEffect, useState } from 'react'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

const INTERVAL_MS = 6000

export function useRotatingPlaceholder(hints: readonly string[], enabled: boolean): string {
  const [turns, setTurns] = useState(0)
  const isRotating = !usePrefersReducedMotion() && enabled && hints.length > 1
  useEffect(() => {
    if (!isRotating) return
    const timer = setInterval(() => setTurns((last) => last + 1), INTERVAL_MS)
    return () => clearInterval(timer)
  }, [isRotating])
  return hints[turns % hints.length] ?? ''
}
