import { useState } from 'react'

/** Tracks which of a control's actions is running. `run` resolves to false without starting a second one. */
export function usePendingAction<Name extends string>() {
  const [pending, setPending] = useState<Name | null>(null)

  async function run(name: Name, action: () => Promise<boolean>): Promise<boolean> {
    if (pending !== null) return false
    setPending(name)
    try {
      return await action()
    } finally {
      setPending(null)
    }
  }

  return { pending, run }
}
