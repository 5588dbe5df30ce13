import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { build, preview } from 'vite'

const RENDERER = path.resolve('packages/renderer')

export interface KitBrowser {
  readonly page: Page
  /** Loads the kit again, as a user with these preferences sees it. */
  open(preferences?: { colorScheme?: 'light' | 'dark'; reducedMotion?: 'reduce' }): Promise<void>
  close(): Promise<void>
}

/** Builds the page of all primitives, or another page of the kit, as it is shipped, and shows it in a browser of its own. */
export async function startKitBrowser(pageFile = 'kit/kit.html'): Promise<KitBrowser> {
  const outDir = await mkdtemp(path.join(tmpdir(), 'kit-'))
  const config = { configFile: path.join(RENDERER, 'vite.config.mjs'), logLevel: 'error' } as const
  await build({
    ...config,
    publicDir: false,
    build: { outDir, minify: false, rolldownOptions: { input: path.join(RENDERER, pageFile) } },
  })
  const server = await preview({ ...config, build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })

  const page = await browser.newPage({ viewport: { width: 1280, height: 900 } })

  return {
    page,
    async open({ colorScheme = 'light', reducedMotion } = {}) {
      await page.emulateMedia({ colorScheme, reducedMotion: reducedMotion ?? 'no-preference' })
      await page.goto(`${server.resolvedUrls?.local[0]}${pageFile}`)
      await page.getByRole('heading', { name: 'Kit' }).waitFor()
    },
    async close() {
      await browser.close()
      await server.close()
      await rm(outDir, { recursive: true, force: true })
    },
  }
}
