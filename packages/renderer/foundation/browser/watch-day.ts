/** Checks what depends on the day: now, at each midnight, and when the user comes back to the window. */
export function watchDay(check: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function checkAndWait(): void {
    check()
    clearTimeout(timer)
    timer = setTimeout(checkAndWait, new Date().setHours(24, 0, 0, 0) - Date.now())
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
