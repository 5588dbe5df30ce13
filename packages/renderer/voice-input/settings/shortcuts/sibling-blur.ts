/**
 * Runs `onBlur` only after the click that moved the focus has been handled, so that the blur does not change the
 * field under the pointer first. Returns a function that cancels it.
 */
export function deferBlurToSiblingControl(onBlur: () => void): () => void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  let timer: ReturnType<typeof setTimeout> | undefined

  function afterClick(): void {
    listening.abort()
    timer = setTimeout(onBlur, 0)
  }
  function now(): void {
    listening.abort()
    onBlur()
  }
  window.addEventListener('pointerup', afterClick, options)
  window.addEventListener('pointercancel', now, options)
  return () => {
    listening.abort()
    clearTimeout(timer)
  }
}
