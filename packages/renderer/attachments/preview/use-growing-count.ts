import { startTransition, useEffect, useState } from 'react'

/** Grows from 1 to `total`, a little with each frame, so that the page stays responsive while much is drawn. */
export function useGrowingCount(total: number, perFrame: number): number {
  const [count, setCount] = useState(1)
  useEffect(() => {
    if (count >= total) return
    const frame = requestAnimationFrame(() => startTransition(() => setCount(count + perFrame)))
    return () => cancelAnimationFrame(frame)
  }, [count, total, perFrame])
  return count
}
