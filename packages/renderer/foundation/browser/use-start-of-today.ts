import { useEffect, useState } from 'react'
import { watchDay } from './watch-day'

const readStartOfToday = () => new Date().setHours(0, 0, 0, 0)

/** When today began on this device's clock. */
export function useStartOfToday(): number {
  const [startOfToday, setStartOfToday] = useState(readStartOfToday)
  useEffect(() => watchDay(() => setStartOfToday(readStartOfToday())), [])
  return startOfToday
}
