import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { SCROLLER, scrollUntil, setViewMode } from './boards-page'

const SEEDED_NOTES = 18
const STEP_PX = 60
const FRAMES_PER_SWEEP = 80
const SWEEPS = 6

export async function measure(): Promise<BenchRow[]> {
  const few = await measureBoard(100)
  const many = await measureBoard(10_000)
  return [
    { what: 'masonry of 100 notes, main thread per scrolled frame (p95)', value: `${few.toFixed(1)} ms`, aim: '' },
    { what: 'masonry of 10,000 notes, the same', value: `${many.toFixed(1)} ms`, aim: 'under 8 ms' },
    { what: '10,000 notes against 100', value: `${(many / few).toFixed(2)} x`, aim: 'under 1.3 x' },
  ]
}

async function measureBoard(noteCount: number): Promise<number> {
  const backend = await startBackend()
  await backend.control({ do: 'state', account: 'bench', seed: { notes: noteCount - SEEDED_NOTES } })
  const configFolder = await mkdtemp(path.join(tmpdir(), 'tessaloom-bench-'))
  const userData = path.join(configFolder, desktopIdentity.devUserDataDirName)
  await mkdir(userData)
  await writeFile(path.join(userData, 'auth.json'), JSON.stringify({ token: 'dev-bench' }))
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  try {
    const page = await application.findPage(/^\/(boards|voice-keyboard)/)
    await setViewMode(page, 'masonry')
    await page.goto(new URL('/boards', page.url()).href)
    await scrollUntil(page, ` ${noteCount}`, 300_000)
    const frames = (await scrollUpAndDown(page)).sort((a, b) => a - b)
    return frames[Math.floor(frames.length * 0.95)] ?? Number.NaN
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}

/** The processor time of the page's main thread for each frame: script, style and layout, and painting too. */
async function scrollUpAndDown(page: Page): Promise<number[]> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  async function busyMs(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN)
  }
  const scroll = (top: string) =>
    session.send('Runtime.evaluate', {
      expression: `{ const list = document.querySelector('${SCROLLER}'); list.scrollTop = ${top} }
        new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))`,
      awaitPromise: true,
    })

  await scroll(`(list.scrollHeight - list.clientHeight - ${STEP_PX * FRAMES_PER_SWEEP}) / 2`)
  const frames: number[] = []
  let before = await busyMs()
  for (let frame = 0; frame < SWEEPS * FRAMES_PER_SWEEP; frame += 1) {
    const direction = Math.floor(frame / FRAMES_PER_SWEEP) % 2 === 0 ? 1 : -1
    await scroll(`list.scrollTop + ${direction * STEP_PX}`)
    const after = await busyMs()
    frames.push(after - before)
    before = after
  }
  return frames
}
