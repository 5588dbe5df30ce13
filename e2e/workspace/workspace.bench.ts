import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { sidebarOf } from './frame'

const ROUNDS = 7
const SETTLE_MS = 500

/** The script time that the page spends from the action until it has come to rest. */
async function measureScriptMs(page: Page, action: () => Promise<void>): Promise<number> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  async function readMs(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics')
    return (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN) * 1000
  }
  const before = await readMs()
  await action()
  await page.waitForTimeout(SETTLE_MS)
  const after = await readMs()
  await session.detach()
  return after - before
}

function toRow(what: string, [first = 0, ...later]: number[]): BenchRow {
  const median = later.toSorted((a, b) => a - b)[Math.floor(later.length / 2)] ?? 0
  return { what, value: `${median.toFixed(0)} ms (first time ${first.toFixed(0)} ms)`, aim: 'under 50 ms' }
}

async function measureWorkspace(page: Page): Promise<BenchRow[]> {
  await sidebarOf(page).waitFor()
  await page.waitForTimeout(3000)
  const times: Record<string, number[]> = { palette: [], Notes: [], 'Voice keyboard': [] }
  for (let round = 0; round < ROUNDS; round += 1) {
    times.palette?.push(await measureScriptMs(page, () => page.keyboard.press('Control+k')))
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    for (const name of ['Notes', 'Voice keyboard']) {
      // Playwright's own scripts must run before the measurement.
      await sidebarOf(page).getByText(name, { exact: true }).hover()
      await page.mouse.down()
      times[name]?.push(await measureScriptMs(page, () => page.mouse.up()))
    }
  }
  return Object.entries(times).map(([name, values]) =>
    toRow(name === 'palette' ? 'script time to open the palette' : `script time to go to "${name}"`, values),
  )
}

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  const { configFolder } = await createBenchFolders('ida', 'on')
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  try {
    return await measureWorkspace(await application.findPage('/ai'))
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}
