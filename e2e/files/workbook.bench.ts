import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { button } from '../note/note-page'
import { xlsx } from './documents'
import { addNoteWithFiles, card } from './files'

const ROWS = 50_000
const ROUNDS = 5

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  const { configFolder } = await createBenchFolders('bench', 'off')
  const rows = Array.from({ length: ROWS }, (_, row) => [
    row,
    `Reading ${row}`,
    'High water',
    'North gate',
    row / 7,
    row % 60,
    row % 24,
    row * 3,
  ])
  await addNoteWithFiles(backend, 'bench', 'n', { 'tides.xlsx': xlsx({ Tides: rows }) })
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  try {
    const page = await application.findPage(/^\/(ai|boards|voice-keyboard)/)
    await page.goto(new URL('/boards/n', page.url()).href)
    const rounds = []
    for (let round = 0; round < ROUNDS; round += 1) rounds.push(await openWorkbook(page))
    const median = (values: number[]) => `${values.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]?.toFixed(0)} ms`
    return [
      {
        what: 'a workbook of 50,000 rows by 8, click to first rows (median)',
        value: median(rounds.map(({ firstMs }) => firstMs)),
        aim: 'none',
      },
      {
        what: 'the same, until 1,000 rows are drawn (median)',
        value: median(rounds.map(({ allMs }) => allMs)),
        aim: 'under 1500 ms',
      },
      {
        what: 'longest task on the page meanwhile',
        value: `${Math.max(...rounds.map(({ taskMs }) => taskMs))} ms`,
        aim: 'under 200 ms',
      },
    ]
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}

async function openWorkbook(page: Page) {
  const result = await card(page, 'tides.xlsx').evaluate(async (element: HTMLElement) => {
    const taskTimes = [0]
    const observer = new PerformanceObserver((list) =>
      taskTimes.push(...list.getEntries().map(({ duration }) => duration)),
    )
    observer.observe({ type: 'longtask' })
    const startedAt = performance.now()
    async function timeUntil(rowCount: number): Promise<number> {
      while ((document.querySelector('table')?.rows.length ?? 0) <= rowCount) await new Promise(requestAnimationFrame)
      await new Promise((resolve) => setTimeout(resolve))
      return performance.now() - startedAt
    }
    element.click()
    const times = { firstMs: await timeUntil(1), allMs: await timeUntil(1000) }
    await new Promise((resolve) => setTimeout(resolve, 200))
    observer.disconnect()
    return { ...times, taskMs: Math.max(...taskTimes) }
  })
  await button(page, 'Close preview').click()
  await page.locator('table').waitFor({ state: 'detached' })
  return result
}
