/** What the core learns when a document is about to end. */
export interface UnloadReport {
  /** The page itself objects. */
  isHeld: boolean
  /** The page goes elsewhere by itself. Otherwise the user closes the window, or the core asked for it. */
  isNavigating: boolean
}

/**
 * Holds every close of the window until the core has decided: the browser asks with a dialog, which the core answers.
 * By then it has the report; the last one counts.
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

  window.addEventListener('beforeunload', (event) => {
    const tell = (isHeld: boolean) => report(JSON.stringify({ isHeld, isNavigating } satisfies UnloadReport))
    const hold = event.preventDefault.bind(event)
    // The page's own listeners come later, and object through these.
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
