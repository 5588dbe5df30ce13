import type { WebContents } from 'electron'

/** The pages that claim something. A claim ends with its document: on a crash, a reload or a close. */
export function createPageClaims(onChange: (page: WebContents, isClaimed: boolean) => void = () => {}) {
  const claims = new Map<WebContents, () => void>()

  function watch(page: WebContents): () => void {
    const release = () => set(page, false)
    page.on('destroyed', release)
    page.on('render-process-gone', release)
    // Unlike the start of a navigation, this is not sent for a reload that the user calls off.
    page.on('did-navigate', release)
    return () => {
      page.off('destroyed', release)
      page.off('render-process-gone', release)
      page.off('did-navigate', release)
    }
  }

  function set(page: WebContents, isClaimed: boolean): void {
    if (!isClaimed || page.isDestroyed()) {
      claims.get(page)?.()
      claims.delete(page)
    } else if (!claims.has(page)) claims.set(page, watch(page))
    onChange(page, claims.has(page))
  }

  return {
    set,
    isClaimed: () => claims.size > 0,
    clear(): void {
      for (const page of [...claims.keys()]) set(page, false)
    },
  }
}
