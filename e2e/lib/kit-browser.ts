import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { build, preview } from 'vite'

const RENDERER = path.resolve('packages/renderer')

export interface KitBrowser {
  readonly page: Page
  readonly url: string
  /** Loads the kit again, as a user with these preferences sees it. */
  open(preferences?: { colorScheme?: 'light' | 'dark'; reducedMotion?: 'reduce' }): Promise<void>
  close(): Promise<void>
}

/** Builds the page of all primitives, or another page of the kit, as it is shipped, and shows it in a browser of its own. */
export async function startKitBrowser(pageFile = 'kit/kit.html'): Promise<KitBrowser> {
  const outDir = await mkdtemp(path.join(tmpdir(), 'kit-'))
  const config = { configFile: path.join(RENDERER, 'vite.config.mjs'), logLevel: 'error' } as const
  // The tests' own setting would choose the development form of React.
  const testEnv = process.env.NODE_ENV
  process.env.NODE_ENV = 'production'
  await build({
    ...config,
    build: { outDir, minify: false, rolldownOptions: { input: path.join(RENDERER, pageFile) } },
  })
  process.env.NODE_ENV = testEnv
  const server = await preview({
    ...config,
    build: { outDir },
    // A page is opened many times, and each time asks for some hundred files.
    preview: { port: 0, host: '127.0.0.1', headers: { 'cache-control': 'max-age=3600' } },
  })
  const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })

  const context = await browser.newContext({ viewport: { width: 1280, height: 900 } })
  const page = await context.newPage()
  const url = `${server.resolvedUrls?.local[0]}${pageFile}`

  return {
    page,
    url,
    async open({ colorScheme = 'light', reducedMotion } = {}) {
      await page.emulateMedia({ colorScheme, reducedMotion: reducedMotion ?? 'no-preference' })
      await page.goto(url)
      await page.getByRole('heading', { name: 'Kit' }).waitFor()
    },
    async close() {
      await browser.close()
      await server.close()
      await rm(outDir, { recursive: true, force: true })
    },
  }
}
