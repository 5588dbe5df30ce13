import { useEffect, useState } from 'react'

/** On for `durationMs` after the last `start`, unless it is ended before. */
export function useMoment(durationMs: number) {
  const [moment, setMoment] = useState<object | null>(null)
  useEffect(() => {
    if (moment === null) return
    const timer = setTimeout(() => setMoment(null), durationMs)
    return () => clearTimeout(timer)
  }, [moment, durationMs])
  return { isOn: moment !== null, start: () => setMoment({}), end: () => setMoment(null) }
}
