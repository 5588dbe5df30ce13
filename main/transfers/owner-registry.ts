import type { BrowserWindow, WebContents } from 'electron'
import { createTrustedRequesterPredicate } from '#main/ipc/trusted-sender'
import { createJobTable, type JobTable } from './job-table'

export type OwnerLoss = 'destroyed' | 'process-gone' | 'navigated'

export interface OwnerRegistryOptions {
  readonly appOrigins: readonly string[]
  readonly singleJobPerOwner?: boolean
  getWindows(): readonly BrowserWindow[]
  /** Called with the page's id after its jobs were aborted. It may come more than once for one page. */
  onOwnerLost?(ownerId: number, loss: OwnerLoss): void
}

/** Binds jobs to the page that asked for them, and aborts them when that page goes away or loads a new document. */
export interface OwnerRegistry extends JobTable<number> {
  /**
   * The managed window that shows the page, or null. The IPC server has already checked the sender's frame and
   * origin. From the first call on, the page is watched.
   */
  ownerWindow(page: WebContents): BrowserWindow | null
}

export function createOwnerRegistry(options: OwnerRegistryOptions): OwnerRegistry {
  const { appOrigins, singleJobPerOwner, getWindows, onOwnerLost } = options
  const isAppUrl = createTrustedRequesterPredicate(appOrigins)
  const jobs = createJobTable<number>({ singleJobPerOwner })
  const watched = new WeakSet<WebContents>()

  function watch(page: WebContents): void {
    watched.add(page)
    const ownerId = page.id
    const lose = (loss: OwnerLoss) => {
      jobs.abortOwner(ownerId)
      onOwnerLost?.(ownerId, loss)
    }
    page.once('destroyed', () => lose('destroyed'))
    page.on('render-process-gone', () => lose('process-gone'))
    // A navigation to another origin also starts, but the navigation policy then cancels it and the page lives on.
    // A click on an outside link must not end a recording, so such a navigation counts only once it has happened.
    page.on('did-start-navigation', ({ url, isMainFrame, isSameDocument }) => {
      if (isMainFrame && !isSameDocument && isAppUrl(url)) lose('navigated')
    })
    // The old document runs until the commit and may have taken more by then. The new one has not asked yet.
    page.on('did-navigate', () => lose('navigated'))
  }

  return {
    ...jobs,
    ownerWindow(page) {
      const window = getWindows().find((each) => !each.isDestroyed() && each.webContents === page)
      if (window !== undefined && !watched.has(page)) watch(page)
      return window ?? null
    },
  }
}
