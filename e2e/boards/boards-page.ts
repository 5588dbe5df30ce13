import type { Page } from 'playwright-core'
import type { Backend } from '../lib/backend'
import { post } from '../note/note-page'

export type ViewMode = 'list' | 'masonry' | 'split'

export const SCROLLER = '[data-workspace-main] [data-content-window-list]'
const NOTE = `${SCROLLER} [data-content-window-id]`

/** Changes the stored view as another window would. */
export async function setViewMode(page: Page, mode: ViewMode): Promise<void> {
  await page.evaluate((value) => {
    const key = 'tessaloom.boards.view-mode'
    localStorage.setItem(key, JSON.stringify(value))
    dispatchEvent(new StorageEvent('storage', { key }))
  }, mode)
}

/** The rows or cards that are in the document. */
export const renderedNotes = (page: Page) => page.locator(NOTE)

export const noteNamed = (page: Page, text: string) => renderedNotes(page).filter({ hasText: text })

/**
 * Lists are read again when the page's background services start, and when the sync socket opens. The place for alerts
 * and a change from elsewhere show that this has happened.
 */
export async function waitForSync(page: Page, backend: Backend, account: string): Promise<void> {
  await page.locator('[data-slot="agent-session-alert-viewport"]').waitFor({ state: 'attached' })
  const noteId = await noteNamed(page, 'ninety seconds').getAttribute('data-content-window-id')
  await post(backend, account, '/note/edit', { noteId, title: 'In step' })
  await noteNamed(page, 'In step').waitFor()
}

/** Keeps scrolling down until a row or card with that text is rendered. */
export async function scrollUntil(page: Page, text: string, timeout = 60_000): Promise<void> {
  await page.waitForFunction(
    ([selector, wanted]) => {
      const scroller = document.querySelector(selector)
      scroller?.scrollTo(0, scroller.scrollHeight)
      return scroller?.textContent?.includes(wanted)
    },
    [SCROLLER, text] as const,
    { timeout },
  )
}
