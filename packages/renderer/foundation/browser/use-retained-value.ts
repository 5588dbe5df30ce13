import { useState } from 'react'

/** The latest value that there was, for something that still shows it while it goes. */
export function useRetainedValue<Value>(value: Value | null | undefined): Value | undefined {
  const [retained, setRetained] = useState(value ?? undefined)
  if (value === null || value === undefined) return retained
  if (!Object.is(value, retained)) setRetained(() => value)
  return value
}
