import { useEffect } from 'react'
import { createExternalStore } from './external-store'
import { useStore } from './use-store'

const startOfToday = createExternalStore(new Date().setHours(0, 0, 0, 0))
let timer: ReturnType<typeof setTimeout> | undefined

function check(): void {
  const today = new Date()
  startOfToday.set(today.setHours(0, 0, 0, 0))
  clearTimeout(timer)
  timer = setTimeout(check, today.setDate(today.getDate() + 1) - Date.now())
}

/** When today began on this device's clock. Midnight changes it, also one that the machine slept through. */
export function useStartOfToday(): number {
  useEffect(() => {
    if (timer !== undefined) return
    check()
    window.addEventListener('focus', check)
    document.addEventListener('visibilitychange', check)
  }, [])
  return useStore(startOfToday)
}
