import { useEffect, useState } from 'react'

/** A value that is set for `durationMs` after the last `start`, unless ended earlier; then null. */
export function useMoment<Value>(durationMs: number) {
  const [moment, setMoment] = useState<{ readonly value: Value } | null>(null)
  useEffect(() => {
    if (moment === null) return
    const timer = setTimeout(() => setMoment(null), durationMs)
    return () => clearTimeout(timer)
  }, [moment, durationMs])
  return {
    value: moment === null ? null : moment.value,
    start: (value: Value) => setMoment({ value }),
    end: () => setMoment(null),
  }
}
