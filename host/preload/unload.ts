/** What the core learns when a document is about to end. */
export interface UnloadReport {
  /** The page itself objects. */
  isHeld: boolean
  /** The page goes elsewhere by itself. Otherwise the user closes the window, or the core asked for it. */
  isNavigating: boolean
}

/**
 * Holds every close of the window until the core has decided: the browser asks with a dialog, which the core answers.
 * The report goes out before the dialog opens.
 */
export function holdUnload(report: (message: string) => void): void {
  let isNavigating = false

  window.navigation.addEventListener('navigate', ({ destination }) => {
    isNavigating = !destination.sameDocument
    // If the page leaves at all, it is asked within this task.
    setTimeout(() => {
      isNavigating = false
    })
  })

  function decide(event: BeforeUnloadEvent): void {
    const isHeld = event.defaultPrevented || event.returnValue !== ''
    if (!isHeld && isNavigating) return
    report(JSON.stringify({ isHeld, isNavigating } satisfies UnloadReport))
    event.preventDefault()
  }

  // Added while the event is on its way, the listener comes after all of the page's own.
  window.addEventListener('beforeunload', () => window.addEventListener('beforeunload', decide, { once: true }), true)
}
