import { useSyncExternalStore } from 'react'
import { localMinuteOf, MINUTE_MS } from '#shared/calendar-domain/day'

function subscribe(onTick: () => void): () => void {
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
  return useSyncExternalStore(subscribe, () => (isNeeded ? localMinuteOf(Date.now()) : null))
}
