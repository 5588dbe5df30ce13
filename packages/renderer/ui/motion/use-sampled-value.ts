import { useEffect, useEffectEvent, useState } from 'react'

const SAMPLE_INTERVAL_MS = 250

/**
 * For values that change too fast to read. While `active`, a copy that changes at most four times a second; else the
 * value itself.
 */
export function useSampledValue<Value>(value: Value, active: boolean): Value {
  const [sample, setSample] = useState(value)
  const copyLatest = useEffectEvent(() => setSample(() => value))

  useEffect(() => {
    if (!active) return
    copyLatest()
    const timer = setInterval(() => copyLatest(), SAMPLE_INTERVAL_MS)
    return () => clearInterval(timer)
  }, [active])

  return active ? sample : value
}
