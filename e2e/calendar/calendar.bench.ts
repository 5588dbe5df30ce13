import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { localDayOf } from '#shared/calendar-domain/day'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { calendarOf } from './calendar-page'

const EVENT_COUNT = 2000
const ROUNDS = 9
const DRAG_FRAMES = 160

const quantile = (values: number[], share: number) =>
  values.sort((a, b) => a - b)[Math.floor(values.length * share)] ?? Number.NaN
const ms = (value: number) => `${value.toFixed(1)} ms`

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  await backend.control({ do: 'state', account: 'bench', seed: { events: EVENT_COUNT } })
  const { configFolder } = await createBenchFolders('bench', 'off')
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  try {
    const page = await application.findPage(/^\/(ai|boards|voice-keyboard)/)
    const middleOfMonth = `${localDayOf(Date.now()).slice(0, 8)}12`
    await page.goto(new URL(`/calendar?date=${middleOfMonth}&view=week`, page.url()).href)
    await page.locator('[data-day] [data-event-id]').first().waitFor()
    return await measureCalendar(page)
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}

async function measureCalendar(page: Page): Promise<BenchRow[]> {
  const times = { ArrowRight: [], ArrowLeft: [], 3: [], 2: [] } as Record<
    'ArrowRight' | 'ArrowLeft' | '3' | '2',
    number[]
  >
  // The first round fills the cache.
  for (let round = 0; round <= ROUNDS; round += 1) {
    for (const key of ['ArrowRight', 'ArrowLeft', '3', '2'] as const) {
      const time = await timeKey(page, key)
      if (round > 0) times[key].push(time)
      await page.waitForTimeout(round === 0 ? 1500 : 200)
    }
  }
  const weekDrag = await timeDrag(page, '[data-day] [data-event-id]')
  await timeKey(page, '3')
  const monthDrag = await timeDrag(page, '[data-timed]')
  const change = (what: string, values: number[]) => ({ what, value: ms(quantile(values, 0.5)), aim: 'under 100 ms' })
  return [
    change('month of 2,000 events: from a week to the next cached one (median)', [
      ...times.ArrowRight,
      ...times.ArrowLeft,
    ]),
    change('from the week to the cached month', times[3]),
    change('from the month to the cached week', times[2]),
    { what: 'dragging in the week, script and layout per frame (p95)', value: ms(weekDrag), aim: 'under 8 ms' },
    { what: 'dragging in the month, the same', value: ms(monthDrag), aim: 'under 8 ms' },
  ]
}

/** From the key press to the end of the first frame that shows other events. */
function timeKey(page: Page, key: string): Promise<number> {
  return page.evaluate(async (pressed) => {
    const firstEvent = () => document.querySelector(':is([data-day], :has(> [data-month-day])) > [data-event-id]')
    const before = firstEvent()
    const startedAt = performance.now()
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: pressed, bubbles: true }))
    do await new Promise(requestAnimationFrame)
    while (firstEvent() === before || firstEvent() === null)
    await new Promise((resolve) => setTimeout(resolve))
    return performance.now() - startedAt
  }, key)
}

async function timeDrag(page: Page, selector: string): Promise<number> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  async function busyMs(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics')
    const work = metrics.filter(({ name }) => /^(Script|RecalcStyle|Layout)Duration$/.test(name))
    return 1000 * work.reduce((sum, { value }) => sum + value, 0)
  }

  const calendar = calendarOf(page)
  await page.locator(selector).nth(8).hover({ force: true })
  await page.mouse.down()
  const { x, y } = await calendar.center(calendar.grid)
  const frames: number[] = []
  let before = await busyMs()
  for (let frame = 0; frame < DRAG_FRAMES; frame += 1) {
    await page.mouse.move(x + 250 * Math.cos(frame / 8), y + 50 + 150 * Math.sin(frame / 8))
    await session.send('Runtime.evaluate', {
      expression: 'new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))',
      awaitPromise: true,
    })
    const after = await busyMs()
    frames.push(after - before)
    before = after
  }
  await page.locator('.cal-preview').first().waitFor()
  await page.keyboard.press('Escape')
  await page.mouse.up()
  return quantile(frames, 0.95)
}
