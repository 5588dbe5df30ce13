import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { SCROLLER, setViewMode } from '../boards/boards-page'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { sidebarOf } from '../workspace/frame'
import { fillYear } from './fill-year'

const ACCOUNT = 'bench'
const ROUNDS = 5
const REST_MS = 1000
const SCROLL_STEPS = 60
const SCROLL_STEP_PX = 400
const SEARCHED = 'Opening night'

const AIMS = {
  'opening the calendar, click to events and todos (median)': 'under 500 ms',
  'ticking a todo, the longest frame (median)': 'under 30 ms',
  'scrolling the notes, the longest frame': 'under 100 ms',
  'pictures that this loads': 'under 5 MB',
  'searching, last key to hits (median)': 'under 500 ms',
}
type Figure = keyof typeof AIMS

const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN

async function repeat(measureOnce: () => Promise<number>): Promise<number> {
  const values: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) values.push(await measureOnce())
  return median(values)
}

async function openCalendar(page: Page): Promise<number> {
  await page.goto(new URL('/boards', page.url()).href)
  await page.locator(`${SCROLLER} [data-content-window-id]`).first().waitFor()
  // An idle page loads the code of its main screens.
  await page.waitForTimeout(3000)
  await sidebarOf(page).getByText('Calendar', { exact: true }).hover()
  const startedAt = performance.now()
  await page.mouse.down()
  await page.mouse.up()
  await page.locator('[role="tabpanel"]:not([inert] *) [data-event-id]').first().waitFor()
  await page.locator('.is-todo-item').first().waitFor()
  return performance.now() - startedAt
}

/** The most script and layout time that one frame needs, from the action until the page has come to rest. */
async function longestFrame(page: Page, act: () => Promise<void>): Promise<number> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  async function busyMs(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics')
    const work = metrics.filter(({ name }) => /^(Script|RecalcStyle|Layout)Duration$/.test(name))
    return 1000 * work.reduce((sum, { value }) => sum + value, 0)
  }
  let longest = 0
  let before = await busyMs()
  let restsAt = Number.POSITIVE_INFINITY
  const acting = act().then(() => {
    restsAt = performance.now() + REST_MS
  })
  while (performance.now() < restsAt) {
    await session.send('Runtime.evaluate', {
      expression: 'new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))',
      awaitPromise: true,
    })
    const after = await busyMs()
    longest = Math.max(longest, after - before)
    before = after
  }
  await acting
  await session.detach()
  return longest
}

async function tickTodo(page: Page): Promise<number> {
  await page.locator('.is-todo-item button[aria-pressed]').first().hover()
  return longestFrame(page, async () => {
    await page.mouse.down()
    await page.mouse.up()
  })
}

async function scrollNotes(page: Page): Promise<{ frameMs: number; megabytes: number }> {
  await setViewMode(page, 'masonry')
  await page.goto(new URL('/boards', page.url()).href)
  await page.locator(`${SCROLLER} [data-content-window-id]`).first().hover()
  const session = await page.context().newCDPSession(page)
  await session.send('Network.enable')
  let bytes = 0
  session.on('Network.dataReceived', ({ encodedDataLength }) => {
    bytes += encodedDataLength
  })
  const frameMs = await longestFrame(page, async () => {
    for (let step = 0; step < SCROLL_STEPS; step += 1) {
      await page.mouse.wheel(0, SCROLL_STEP_PX)
      await page.waitForTimeout(50)
    }
  })
  await session.detach()
  return { frameMs, megabytes: bytes / 1e6 }
}

async function search(page: Page): Promise<number> {
  await page.keyboard.press('Control+k')
  await page.getByRole('combobox').waitFor()
  await page.keyboard.type(SEARCHED)
  const startedAt = performance.now()
  await page.getByRole('option', { name: SEARCHED }).first().waitFor()
  const searchMs = performance.now() - startedAt
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  return searchMs
}

async function measureAccount(isFilled: boolean): Promise<Record<Figure, string>> {
  const backend = await startBackend()
  if (isFilled) await fillYear(backend, ACCOUNT)
  const { configFolder } = await createBenchFolders(ACCOUNT, 'on')
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  const ms = (value: number) => `${value.toFixed(0)} ms`
  try {
    const page = await application.findPage(/^\/(ai|boards)/)
    const calendar = await repeat(() => openCalendar(page))
    const tick = await repeat(() => tickTodo(page))
    const { frameMs, megabytes } = await scrollNotes(page)
    const searched = await repeat(() => search(page))
    return {
      'opening the calendar, click to events and todos (median)': ms(calendar),
      'ticking a todo, the longest frame (median)': ms(tick),
      'scrolling the notes, the longest frame': ms(frameMs),
      'pictures that this loads': `${megabytes.toFixed(1)} MB`,
      'searching, last key to hits (median)': ms(searched),
    }
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}

/** A year of notes, recordings, events, todos and chats beside an account that has only the samples. */
export async function measure(): Promise<BenchRow[]> {
  const fresh = await measureAccount(false)
  const year = await measureAccount(true)
  return (Object.keys(AIMS) as Figure[]).map((what) => ({
    what: `a year: ${what}`,
    value: `${year[what]} (new: ${fresh[what]})`,
    aim: AIMS[what],
  }))
}
