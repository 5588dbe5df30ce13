import { useSyncExternalStore } from 'react'
import { localMinuteOf, MINUTE_MS } from '#shared/calendar-domain/day'

/** Calls at once, at each whole minute, and when somebody comes back. */
export function followMinutes(onTick: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function tick(): void {
    clearTimeout(timer)
    timer = setTimeout(tick, MINUTE_MS - (Date.now() % MINUTE_MS))
    onTick()
  }
  tick()
  // Timers stand still while the machine sleeps.
  window.addEventListener('focus', tick)
  return () => {
    clearTimeout(timer)
    window.removeEventListener('focus', tick)
  }
}

/** The current minute of the day, or null when it is not needed. */
export function useCurrentMinute(isNeeded: boolean): number | null {
  return useSyncExternalStore(followMinutes, () => (isNeeded ? localMinuteOf(Date.now()) : null))
}
