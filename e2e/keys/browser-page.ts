import path from 'node:path'
import { chromium, type Page } from 'playwright-core'
import type { Desktop } from '../lib/desktop'

const ADDRESS = 'https://editor.test/'
const CONTENT = `
  <textarea style="position: fixed; inset: 0 0 50% 0; width: 100%"></textarea>
  <button style="position: fixed; inset: 50% 0 0 0; width: 100%">Send</button>`

export interface BrowserPage {
  readonly page: Page
  /** Clicks into the text field as a user would, so that the page has the focus, not the address bar. */
  clickField(): Promise<void>
  clickButton(): Promise<void>
  close(): Promise<void>
}

/** Opens a browser window with a text field above a button. */
export async function openBrowserPage(desktop: Desktop): Promise<BrowserPage> {
  const context = await chromium.launchPersistentContext(path.join(desktop.folder, 'browser'), {
    executablePath: '/usr/bin/chromium',
    headless: false,
    viewport: null,
    permissions: ['clipboard-read', 'clipboard-write'],
    args: ['--no-sandbox', '--window-position=0,0', '--window-size=1000,800'],
    env: desktop.env as Record<string, string>,
  })
  const page = context.pages()[0] ?? (await context.newPage())
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: CONTENT }))
  await page.goto(ADDRESS)
  await desktop.focus('chromium')

  async function click(element: 'textarea' | 'button', y: string): Promise<void> {
    await desktop.xdotool('mousemove', '500', y, 'click', '1')
    await page.waitForFunction((name) => document.activeElement?.localName === name && document.hasFocus(), element)
  }
  return {
    page,
    clickField: () => click('textarea', '250'),
    clickButton: () => click('button', '700'),
    close: () => context.close(),
  }
}
