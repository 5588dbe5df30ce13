import { execFileSync } from 'node:child_process'
import { stat } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect, test } from '../lib/test'
import { openWebBrowser } from '../lib/web-browser'
import {
  capsule,
  press,
  recordedSeconds,
  recordOn,
  sidebarRow,
  startFromSidebar,
  waitForNote,
} from '../recording/recording-screen'

const WAV_BYTES_PER_SECOND = 32_000

async function restoreRecording(page: Page, atLeast: number): Promise<void> {
  await sidebarRow(page).click()
  await capsule(page).getByText('Interrupted').waitFor()
  expect(await recordedSeconds(page)).toBeGreaterThanOrEqual(atLeast)
}

/** The recordings whose samples the browser still keeps. */
const listPcmFiles = (page: Page): Promise<string[]> =>
  page.evaluate(async () => {
    const names: string[] = []
    for await (const entry of (await navigator.storage.getDirectory()).values()) {
      if (!(entry instanceof FileSystemDirectoryHandle) || !entry.name.startsWith('local-')) continue
      if (await entry.getFileHandle('pcm.bin').catch(() => null)) names.push(entry.name)
    }
    return names
  })

test('a browser keeps a recording through a kill, leaves it to one tab, and makes a note of all of it', async ({
  backend,
  onTestFinished,
}) => {
  let browser = await openWebBrowser(backend)
  onTestFinished(() => browser.close())
  await startFromSidebar(browser.page)
  let seconds = await recordOn(browser.page)

  browser = await browser.killAndReopen()
  const { page } = browser
  await restoreRecording(page, seconds - 1)
  await page.getByRole('button', { name: 'More options' }).last().click()
  await page.getByRole('menuitem', { name: 'Listen' }).click()
  await page.getByRole('button', { name: 'Play', exact: true }).click()
  await page.waitForFunction(() => (document.querySelector('audio')?.currentTime ?? 0) > 0)
  await page.keyboard.press('Escape')
  await press(page, 'Resume')
  seconds = await recordOn(page)

  const second = await browser.openTab('/recording')
  await second.getByRole('heading', { name: 'A recording is open in another window' }).waitFor()
  // Playwright cannot answer the browser's own dialog. Without it, the file goes to the downloads.
  await second.evaluate(() => Object.defineProperty(window, 'showSaveFilePicker', { value: undefined }))
  const exporting = second.waitForEvent('download')
  await second.getByRole('button', { name: 'Export audio' }).press('Enter')
  const { size } = await stat(await (await exporting).path())
  expect(size).toBeGreaterThanOrEqual((seconds - 1) * WAV_BYTES_PER_SECOND)

  const uploading = page.waitForResponse('**/file/upload*')
  seconds = await recordedSeconds(page)
  await press(page, 'Finish')
  const { data } = await (await uploading).json()
  const probe = ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', data.fileUrl]
  expect(Number(execFileSync('ffprobe', probe, { encoding: 'utf8' }))).toBeGreaterThanOrEqual(seconds)
  await waitForNote(page)
  await capsule(second).getByRole('button', { name: 'Start recording' }).waitFor()
  expect(browser.faults()).toEqual([])
})

test('a closed tab’s upload waits for its owner, and a discarded recording leaves no audio', async ({
  backend,
  onTestFinished,
}) => {
  const browser = await openWebBrowser(backend)
  onTestFinished(browser.close)
  let { page } = browser
  await startFromSidebar(page)
  await recordOn(page)
  const held = new Promise<void>((resolve) => void page.route('**/file/upload*', () => resolve()))
  await press(page, 'Finish')
  await held
  await page.close()

  const other = await browser.openTab()
  await browser.signIn(other, 'noah')
  page = await browser.openTab('/recording')
  await other.close()
  await capsule(page).getByRole('button', { name: 'Start recording' }).waitFor()
  expect(await sidebarRow(page).count()).toBe(0)
  expect(await listPcmFiles(page)).toHaveLength(1)

  page = await browser.reopenTab(page)
  const uploading = page.waitForResponse('**/file/upload*')
  await browser.signIn(page)
  expect((await uploading).ok()).toBe(true)
  await expect.poll(() => listPcmFiles(page)).toEqual([])

  await startFromSidebar(page)
  await recordOn(page)
  expect(await listPcmFiles(page)).toHaveLength(1)
  await page.getByRole('button', { name: 'More options' }).last().click()
  await page.getByRole('menuitem', { name: 'Discard recording' }).click()
  await page.getByRole('button', { name: 'Discard recording' }).click()
  await expect.poll(() => listPcmFiles(page)).toEqual([])
  expect(browser.faults()).toEqual([])
})
