import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { button } from '../note/note-page'
import { addRecordedNote, openAudio, player } from './recorded-note'

const OPEN_ROUNDS = 7
const PLAY_ROUNDS = 2
const PLAY_SECONDS = 20
const CHIP = '[data-slot="recording-transcript-entry"]'

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  const { configFolder } = await createBenchFolders('bench', 'on')
  await addRecordedNote(backend, 'bench', 'long', 3000)
  await addRecordedNote(backend, 'bench', 'short', 30)
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  try {
    const page = await application.findPage(/^\/(boards|voice-keyboard|ai)/)
    const [firstMs = 0, ...laterMs] = await measureOpening(page)
    const script = { long: 0, short: 0 }
    for (let round = 0; round < PLAY_ROUNDS; round += 1) {
      for (const id of ['short', 'long'] as const) script[id] += (await measurePlayback(page, id)) / PLAY_ROUNDS
    }
    const medianMs = laterMs.sort((a, b) => a - b)[Math.floor(laterMs.length / 2)] ?? 0
    return [
      {
        what: 'opening a transcript of 3,000 sentences, click to painted text',
        value: `${firstMs.toFixed(0)} ms the first time, then ${medianMs.toFixed(0)} ms`,
        aim: 'under 200 ms',
      },
      {
        what: 'script time per second of playback, 3,000 sentences against 30',
        value: `${(script.long / script.short).toFixed(2)} x (${script.long.toFixed(1)} and ${script.short.toFixed(1)} ms)`,
        aim: 'under 1.5 x',
      },
    ]
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}

async function showNote(page: Page, id: string): Promise<void> {
  await page.getByText('Notes', { exact: true }).first().click()
  await page.locator(`[data-content-window-id="${id}"]`).click()
  await page.locator(CHIP).waitFor()
  await page.waitForTimeout(1500)
}

async function measureOpening(page: Page): Promise<number[]> {
  await showNote(page, 'long')
  const times: number[] = []
  for (let round = 0; round <= OPEN_ROUNDS; round += 1) {
    const ms = await page.evaluate(async (chip) => {
      const startedAt = performance.now()
      document.querySelector<HTMLElement>(chip)?.click()
      while (!document.querySelector('[data-part-id]')) await new Promise(requestAnimationFrame)
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      return performance.now() - startedAt
    }, CHIP)
    times.push(ms)
    await page.keyboard.press('Escape')
    await page.waitForTimeout(500)
  }
  return times
}

/** Plays from the middle, with the transcript following. */
async function measurePlayback(page: Page, id: string): Promise<number> {
  await showNote(page, id)
  await openAudio(page)
  await player(page).locator('[data-slot="seek-control"]').click()
  await button(page, 'Play').click()
  await page.waitForTimeout(1500)
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const scriptSeconds = async () =>
    (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'ScriptDuration')?.value ??
    Number.NaN
  const before = await scriptSeconds()
  await page.waitForTimeout(PLAY_SECONDS * 1000)
  const ms = (((await scriptSeconds()) - before) * 1000) / PLAY_SECONDS
  await session.detach()
  await button(page, 'Pause').click()
  return ms
}
