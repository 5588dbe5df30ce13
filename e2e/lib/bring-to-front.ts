import type { Page } from 'playwright-core'
import { retry } from './retry'

/**
 * Gives a page's window the keyboard focus. A search for its title would not do: a new window still has that of the
 * others, and the search fails when any window closes meanwhile.
 */
export async function bringToFront(page: Page): Promise<void> {
  await page.bringToFront()
  await retry(async () => {
    const isFocused = await page.evaluate(() => window.__TESSALOOM__.notification.windowState().focused)
    if (!isFocused) throw new Error(`The window does not get the focus: ${page.url()}`)
  })
}
