import { useState } from 'react'

/** The last non-null value, for something that still shows it while closing. */
export function useRetainedValue<Value>(value: Value | null | undefined): Value | undefined {
  const [retained, setRetained] = useState(value ?? undefined)
  if (value === null || value === undefined) return retained
  if (!Object.is(value, retained)) setRetained(() => value)
  return value
}
