import { MINUTE_MS } from '#shared/calendar-domain/day'

/** Checks what depends on the day or the time zone: now, each minute, and when the user comes back to the window. */
export function watchDay(check: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function checkAndWait(): void {
    check()
    clearTimeout(timer)
    // Timers stand still while the machine sleeps, so a single one until midnight would be late by all that time.
    timer = setTimeout(checkAndWait, MINUTE_MS - (Date.now() % MINUTE_MS))
  }

  checkAndWait()
  window.addEventListener('focus', checkAndWait)
  document.addEventListener('visibilitychange', checkAndWait)
  return () => {
    clearTimeout(timer)
    window.removeEventListener('focus', checkAndWait)
    document.removeEventListener('visibilitychange', checkAndWait)
  }
}
