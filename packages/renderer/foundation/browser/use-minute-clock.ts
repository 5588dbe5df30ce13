import { useEffect, useState } from 'react'

const MINUTE_MS = 60_000

/** The time, renewed at each whole minute. */
export function useMinuteClock(): number {
  const [nowMs, setNowMs] = useState(Date.now)
  useEffect(() => {
    const timer = setTimeout(() => setNowMs(Date.now()), MINUTE_MS - (nowMs % MINUTE_MS))
    return () => clearTimeout(timer)
  }, [nowMs])
  return nowMs
}
