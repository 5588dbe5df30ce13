import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startKitBrowser } from '../lib/kit-browser'

const ROUNDS = 6
const SCENES = ['memo', 'bare', 'table', 'bare-table'] as const
type Scene = (typeof SCENES)[number]
const TYPED = 'the wheel kept turning for ice after the grain had stopped '

/** A busy machine only ever adds time. */
const best = (values: number[]) => Math.min(...values)

/** The processor time of the page's main thread per key, with layout and paint. Waiting for a busy machine is not in it. */
async function measureKeyPress(page: Page, url: string): Promise<number> {
  await page.goto(url)
  await page.locator('.ProseMirror:focus').waitFor()
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  async function threadTimeMs(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics')
    return (metrics.find(({ name }) => name === 'ThreadTime')?.value ?? Number.NaN) * 1000
  }
  async function type(): Promise<void> {
    for (const character of TYPED) {
      await page.keyboard.type(character)
      await page.evaluate(() => new Promise(requestAnimationFrame))
    }
  }

  await type()
  const start = await threadTimeMs()
  await type()
  return ((await threadTimeMs()) - start) / TYPED.length
}

export async function measure(): Promise<BenchRow[]> {
  const { page, open, close } = await startKitBrowser('kit/editor-bench.html')
  try {
    await open()
    const url = page.url()
    const times = { memo: [], bare: [], table: [], 'bare-table': [], static: [] } as Record<Scene | 'static', number[]>
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const scene of SCENES) times[scene].push(await measureKeyPress(page, `${url}?${scene}`))
      await page.goto(`${url}?static`)
      times.static.push(Number(await page.locator('main').getAttribute('data-elapsed-ms')))
    }
    const compare = (memo: Scene, bare: Scene) =>
      `${(best(times[memo]) / best(times[bare])).toFixed(2)} x (${best(times[memo]).toFixed(1)} ms)`
    return [
      {
        what: 'key press in a 100 kB memo, against the bare starter kit',
        value: compare('memo', 'bare'),
        aim: 'under 1.3 x',
      },
      {
        what: 'key press in a table of 500 rows, against the bare starter kit',
        value: compare('table', 'bare-table'),
        aim: 'under 1.5 x',
      },
      {
        what: '200 static memos into a fresh page',
        value: `${best(times.static).toFixed(0)} ms`,
        aim: 'under 100 ms',
      },
    ]
  } finally {
    await close()
  }
}
