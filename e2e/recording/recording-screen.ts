import { readFile } from 'node:fs/promises'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { retry } from '../lib/retry'
import type { LaunchedApp } from '../lib/test'

export const capsule = (page: Page) => page.getByRole('region', { name: 'Recording', exact: true })

export const press = (page: Page, name: string) => capsule(page).getByRole('button', { name, exact: true }).click()

export async function startFromSidebar(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'New', exact: true }).first().press('Enter')
  await page.getByRole('menuitem', { name: 'Start recording' }).click()
}

export const sidebarRow = (page: Page) =>
  page.getByRole('link', { name: /^((Recording|Paused) \d\d:\d\d|Saved recordings)$/ })

export async function recordedSeconds(page: Page): Promise<number> {
  const [minutes = 0, seconds = 0] = (await sidebarRow(page).getByRole('time').innerText()).split(':').map(Number)
  return minutes * 60 + seconds
}

/** Waits until the clock has moved on by at least one whole second. */
export async function recordOn(page: Page): Promise<number> {
  const target = (await recordedSeconds(page)) + 2
  return retry(async () => {
    const seconds = await recordedSeconds(page)
    if (seconds < target) throw new Error(`The clock stands at ${seconds} s`)
    return seconds
  })
}

export async function finishAndExport(app: LaunchedApp): Promise<Buffer> {
  const filePath = path.join(app.configFolder, 'export.wav')
  await press(app.page, 'Finish')
  await press(app.page, 'Export audio')
  const { number } = await app.nextCall('dialog.showSaveDialog')
  await app.control({ command: 'answer', number, answer: { filePath, canceled: false } })
  await app.page.getByText('Audio exported').first().waitFor()
  return readFile(filePath)
}
