/** Longer than the pause before a socket that has just been open is connected again. */
const STEADY_MS = 2500

/**
 * Catches up when the socket opens. A busy backend accepts a socket and closes it at once, over and over: such a series
 * gets one catch-up at its start and one after its end.
 */
export function createCatchUp(catchUp: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined

  function onOpen(): void {
    const isRepeat = timer !== undefined
    clearTimeout(timer)
    timer = setTimeout(() => {
      timer = undefined
      if (isRepeat) catchUp()
    }, STEADY_MS)
    if (!isRepeat) catchUp()
  }

  return { onOpen, dispose: () => clearTimeout(timer) }
}
