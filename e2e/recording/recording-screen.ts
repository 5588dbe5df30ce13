import { execFileSync } from 'node:child_process'
import { readdir } from 'node:fs/promises'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { retry } from '../lib/retry'
import type { LaunchedApp } from '../lib/test'

export const capsule = (page: Page) => page.getByRole('region', { name: 'Recording', exact: true })

export const press = (page: Page, name: string) => capsule(page).getByRole('button', { name, exact: true }).click()

export async function startFromSidebar(page: Page): Promise<void> {
  // The page that comes up after a sign-in may take the focus just now.
  await retry(async () => {
    await page.getByRole('button', { name: 'New', exact: true }).first().press('Enter')
    await page.getByRole('menuitem', { name: 'Start recording' }).click({ timeout: 5000 })
  })
}

export const sidebarRow = (page: Page) =>
  page.getByRole('link', { name: /^((Recording|Paused|Check recording) \d\d:\d\d|Saved recordings)$/ })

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

export async function listRecordings({ userData }: LaunchedApp): Promise<string[]> {
  const folder = path.join(userData, 'recordings')
  return (await readdir(folder)).filter((name) => name.startsWith('local-')).map((name) => path.join(folder, name))
}

export async function waitForNote(page: Page): Promise<string> {
  await page.waitForURL(/\/boards\/\w+/)
  return path.basename(new URL(page.url()).pathname)
}

/** Finishes the only recording, follows it into its note, and returns the uploaded audio as WAV. */
export async function finishAndDecode(app: LaunchedApp): Promise<Buffer> {
  await press(app.page, 'Finish')
  await waitForNote(app.page)
  const [folder = ''] = await listRecordings(app)
  const decode = [
    '-v',
    'error',
    '-i',
    path.join(folder, 'audio.m4a'),
    '-bitexact',
    '-map_metadata',
    '-1',
    '-f',
    'wav',
    '-',
  ]
  return execFileSync('ffmpeg', decode, { maxBuffer: Number.POSITIVE_INFINITY })
}
