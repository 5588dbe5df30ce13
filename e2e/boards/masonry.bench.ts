import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { SCROLLER, scrollUntil, setViewMode } from './boards-page'

const SEEDED_NOTES = 18
const STEP_PX = 60
const FRAMES_PER_SWEEP = 80
const SWEEPS = 6

/** Processor time of the page's main thread, in ms. */
interface FrameTime {
  /** Script, style and layout. */
  readonly work: number
  /** With painting, and with the cost of measuring. */
  readonly total: number
}

const p95 = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length * 0.95)] ?? Number.NaN

export async function measure(): Promise<BenchRow[]> {
  const few = await measureBoard(100)
  const many = await measureBoard(10_000)
  const ms = (value: number) => `${value.toFixed(1)} ms`
  return [
    { what: 'masonry of 100 notes, script and layout per scrolled frame (p95)', value: ms(few.work), aim: '' },
    { what: 'masonry of 10,000 notes, the same', value: ms(many.work), aim: 'under 8 ms' },
    { what: '10,000 notes against 100', value: `${(many.work / few.work).toFixed(2)} x`, aim: 'under 1.3 x' },
    { what: 'masonry of 10,000 notes, all of the main thread per frame (p95)', value: ms(many.total), aim: '' },
  ]
}

async function measureBoard(noteCount: number): Promise<FrameTime> {
  const backend = await startBackend()
  await backend.control({ do: 'state', account: 'bench', seed: { notes: noteCount - SEEDED_NOTES } })
  const { configFolder } = await createBenchFolders('bench', 'off')
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  try {
    const page = await application.findPage(/^\/(ai|boards)/)
    await setViewMode(page, 'masonry')
    await page.goto(new URL('/boards', page.url()).href)
    await scrollUntil(page, ` ${noteCount}`, 300_000)
    const frames = await scrollUpAndDown(page)
    return { work: p95(frames.map(({ work }) => work)), total: p95(frames.map(({ total }) => total)) }
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}

async function scrollUpAndDown(page: Page): Promise<FrameTime[]> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  async function busyMs(): Promise<FrameTime> {
    const { metrics } = await session.send('Performance.getMetrics')
    const read = (metric: string) => 1000 * (metrics.find(({ name }) => name === metric)?.value ?? Number.NaN)
    const work = read('ScriptDuration') + read('RecalcStyleDuration') + read('LayoutDuration')
    return { work, total: read('TaskDuration') }
  }
  const scroll = (top: string) =>
    session.send('Runtime.evaluate', {
      expression: `{ const list = document.querySelector('${SCROLLER}'); list.scrollTop = ${top} }
        new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))`,
      awaitPromise: true,
    })

  await scroll(`(list.scrollHeight - list.clientHeight - ${STEP_PX * FRAMES_PER_SWEEP}) / 2`)
  const frames: FrameTime[] = []
  let before = await busyMs()
  for (let frame = 0; frame < SWEEPS * FRAMES_PER_SWEEP; frame += 1) {
    const direction = Math.floor(frame / FRAMES_PER_SWEEP) % 2 === 0 ? 1 : -1
    await scroll(`list.scrollTop + ${direction * STEP_PX}`)
    const after = await busyMs()
    frames.push({ work: after.work - before.work, total: after.total - before.total })
    before = after
  }
  return frames
}
