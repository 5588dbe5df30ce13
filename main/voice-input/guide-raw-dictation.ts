import type { WebContents } from 'electron'

export interface GuideRawDictation {
  set(page: WebContents, isActive: boolean): void
  isActive(): boolean
  reset(): void
}

/** Remembers the guide page that wants its practice dictations left nearly as they were spoken. */
export function createGuideRawDictation(getFocusedPage: () => WebContents | null): GuideRawDictation {
  let owner: WebContents | null = null

  function reset(): void {
    owner?.off('destroyed', reset)
    owner = null
  }

  return {
    set(page, isActive) {
      if (isActive ? page === owner || page.isDestroyed() : page !== owner) return
      reset()
      if (!isActive) return
      owner = page
      page.on('destroyed', reset)
    },
    isActive: () => owner !== null && !owner.isDestroyed() && owner === getFocusedPage(),
    reset,
  }
}
