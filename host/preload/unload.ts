/** Sent to the core when a document is about to unload. */
export interface UnloadReport {
  /** The page itself objects. */
  isHeld: boolean
  /** The page itself is navigating. Otherwise the user or the core is closing the window. */
  isNavigating: boolean
}

/**
 * Blocks every close of the window until the core has decided: the browser shows a prompt, which the core answers. The
 * report arrives before the prompt; the last one counts.
 */
export function holdUnload(report: (message: string) => void): void {
  let isNavigating = false

  window.navigation.addEventListener('navigate', ({ destination }) => {
    isNavigating = !destination.sameDocument
    // If the page does unload, "beforeunload" fires within this task.
    setTimeout(() => {
      isNavigating = false
    })
  })

  window.addEventListener('beforeunload', (event) => {
    const tell = (isHeld: boolean) => report(JSON.stringify({ isHeld, isNavigating } satisfies UnloadReport))
    const hold = event.preventDefault.bind(event)
    // The page's own listeners run later, and cancel the unload through these.
    const objectByPage = () => {
      tell(true)
      hold()
    }
    event.preventDefault = objectByPage
    Object.defineProperty(event, 'returnValue', { set: objectByPage })
    tell(false)
    if (!isNavigating) hold()
  })
}
