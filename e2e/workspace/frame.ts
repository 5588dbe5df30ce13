import path from 'node:path'
import { chromium, type Locator, type Page } from 'playwright-core'
import { preview } from 'vite'
import { accountButton } from '../lib/account-menu'
import { PROJECT_ROOT } from '../lib/application'
import type { Backend } from '../lib/backend'

export const sidebarOf = (page: Page) => page.locator('#workspace-navigation')
export const toggleOf = (page: Page) => page.getByRole('button', { name: 'Show or hide sidebar' })

export async function widthOf(element: Locator): Promise<number> {
  return element.evaluate((node) => node.getBoundingClientRect().width)
}

/** Presses a column's edge and moves it. The caller releases the button. */
export async function holdEdge(edge: Locator, distance: number): Promise<void> {
  await edge.hover()
  const box = await edge.boundingBox()
  if (box === null) throw new Error('The edge is not on screen')
  const { mouse } = edge.page()
  await mouse.down()
  await mouse.move(box.x + box.width / 2 + distance, box.y + box.height / 2, { steps: 4 })
}

export async function dragEdge(edge: Locator, distance: number): Promise<void> {
  await holdEdge(edge, distance)
  await edge.page().mouse.up()
}

/** Signs in to the built pages in an ordinary browser, where there is no bridge and the API is at the page's origin. */
export async function openInBrowser(backend: Backend, route: string, width: number) {
  const server = await preview({
    configFile: false,
    logLevel: 'error',
    build: { outDir: path.join(PROJECT_ROOT, 'out/dist-desktop-renderer') },
    preview: { port: 0, host: '127.0.0.1', proxy: { '^/(?!assets/)': { target: backend.apiUrl, bypass: servePages } } },
  })
  const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
  const page = await browser.newPage({ viewport: { width: 1200, height: 800 } })
  await page.goto(new URL(route, server.resolvedUrls?.local[0]).href)
  await page.getByLabel('E-mail address').fill('ida@example.com')
  await page.getByRole('button', { name: 'Send code' }).click()
  await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
  await page.keyboard.type('0000')
  await accountButton(page).waitFor()
  await page.setViewportSize({ width, height: 800 })
  return {
    page,
    async close() {
      await browser.close()
      await server.close()
    },
  }
}

function servePages({ headers }: { headers: { accept?: string } }): string | undefined {
  return headers.accept?.includes('text/html') ? '/index.html' : undefined
}
