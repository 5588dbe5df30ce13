/*
 * Serves the renderer's existing build output and opens its routes in one headless Chromium.
 * Nothing is built here, so the output folder must be filled beforehand. The server and the
 * browser are shared by the opened pages until `close` ends both.
 */
import path from 'node:path'
import { type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { preview } from 'vite'
import { PROJECT_ROOT } from './application'
import { type FakeAnswers, type FakeCore, installFakeCore } from './fake-bridge'

interface ScreenOptions extends BrowserContextOptions {
  /** Replies of the core, by operation. */
  readonly answers?: FakeAnswers
}

export interface ScreenBrowser {
  open(route: string, options?: ScreenOptions): Promise<{ page: Page; core: FakeCore }>
  close(): Promise<void>
}

/** Opens the built pages in a separate browser, each with a fake core. */
export async function startScreenBrowser(): Promise<ScreenBrowser> {
  const server = await preview({
    configFile: false,
    logLevel: 'error',
    build: { outDir: path.join(PROJECT_ROOT, 'out/dist-desktop-renderer') },
    preview: { port: 0, host: '127.0.0.1' },
  })
  const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
  return {
    async open(route, { answers, ...options } = {}) {
      // A page made directly from the browser has its own context, so its options and storage
      // don't reach other pages.
      const page = await browser.newPage(options)
      // An init script runs only in documents loaded after it was added, so this precedes `goto`.
      const core = await installFakeCore(page, answers)
      await page.goto(new URL(route, server.resolvedUrls?.local[0]).href)
      return { page, core }
    },
    async close() {
      await browser.close()
      await server.close()
    },
  }
}
