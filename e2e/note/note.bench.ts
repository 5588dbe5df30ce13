import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { type Backend, startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { prepareKill } from './kill-application'
import { addNote, editor, openNewNote } from './note-page'

const ROUNDS = 9
const KEY_INTERVAL_MS = 50
const KEY_COUNT = 240
const MEMO =
  'The mill ran on the **ebb only**. Water came in by itself and was locked behind the gates. #mill\n\n- Pond\n- Gate'

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  const { configFolder } = await createBenchFolders('bench', 'on')
  const start = () => startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  const mainPage = () => application.findPage(/^\/(ai|boards)/)
  let application = await start()
  try {
    const openMs = await measureOpening(await mainPage(), backend)

    const typing = await mainPage()
    await openNewNote(typing)
    const kill = prepareKill(application)
    await backend.stop()
    await typing.keyboard.type('a'.repeat(KEY_COUNT), { delay: KEY_INTERVAL_MS })
    kill()
    await application.dispose({ keepFolder: true })
    await backend.start()
    application = await start()
    const restarted = await mainPage()
    await openNewNote(restarted)
    const lost = KEY_COUNT - (await editor(restarted).innerText()).trim().length

    return [
      {
        what: 'opening a cached note of 200 memos, click to painted text (median)',
        value: `${openMs.toFixed(0)} ms`,
        aim: 'under 100 ms',
      },
      {
        what: 'keys lost when every process is killed while typing 20 a second',
        value: `${lost} of ${KEY_COUNT}`,
        aim: 'under 5',
      },
    ]
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}

async function measureOpening(page: Page, backend: Backend): Promise<number> {
  await addNote(
    backend,
    'bench',
    'long',
    Array.from({ length: 200 }, (_, index) => `${index}: ${MEMO}`),
  )
  await addNote(backend, 'bench', 'short', ['Short.'])
  await page.goto(new URL('/boards', page.url()).href)
  await page.locator('[data-content-window-id="long"]').waitFor()

  async function open(noteId: string): Promise<number> {
    const ms = await page.evaluate(async (id) => {
      const frame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      const startedAt = performance.now()
      document.querySelector<HTMLElement>(`[data-content-window-id="${id}"]`)?.click()
      while (!document.querySelector(`[data-timeline-row="${id}-0"] .memo-text`))
        await new Promise(requestAnimationFrame)
      await frame()
      return performance.now() - startedAt
    }, noteId)
    await page.waitForTimeout(600)
    return ms
  }

  // The first opening fills the cache.
  await open('long')
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    await open('short')
    times.push(await open('long'))
  }
  return times.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? Number.NaN
}
