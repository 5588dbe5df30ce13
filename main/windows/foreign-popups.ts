const QUIET_MS = 1000

/**
 * Opens the pop-ups of somebody else's document in the browser. The host has no pop-up blocker, so a script's loop would
 * open tabs without end: a request counts only after a quiet moment.
 */
export function createPopupOpener(openExternal: (url: string) => void): (url: string) => void {
  let lastRequestAt = Number.NEGATIVE_INFINITY
  return (url) => {
    if (!isWebUrl(url)) return
    const wasQuiet = performance.now() - lastRequestAt >= QUIET_MS
    lastRequestAt = performance.now()
    if (wasQuiet) openExternal(new URL(url).href)
  }
}

export function isWebUrl(address: string | undefined): address is string {
  return address !== undefined && URL.canParse(address) && /^https?:$/.test(new URL(address).protocol)
}
