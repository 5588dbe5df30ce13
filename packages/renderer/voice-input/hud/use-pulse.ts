import { useEffect, useState } from 'react'

const PULSE_MS = 180

/** True for a moment after `version` changed. A change within that moment does not prolong it. */
export function usePulse(version: number): boolean {
  const [lastVersion, setLastVersion] = useState(version)
  const [isPulsing, setIsPulsing] = useState(false)
  if (version !== lastVersion) {
    setLastVersion(version)
    setIsPulsing(true)
  }
  useEffect(() => {
    if (!isPulsing) return
    const timer = setTimeout(() => setIsPulsing(false), PULSE_MS)
    return () => clearTimeout(timer)
  }, [isPulsing])
  return isPulsing
}
