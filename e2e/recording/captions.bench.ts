import type { Page } from 'playwright-core'
import { CAPTION_MESSAGE_ID } from '#shared/backend-api/caption-messages'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { type Backend, startBackend } from '../lib/backend'
import { retry } from '../lib/retry'
import { createBenchFolders } from '../lib/user-data'
import { startFromSidebar } from './recording-screen'

const LIST_LENGTH = 6000
const SAVES = 10
const ADDED = 15
const FRAMES_PER_CAPTION = 90

function say(backend: Backend, line: number): Promise<unknown> {
  const text = `At slack water a child could move gate ${line} by hand.`
  const data = { streamId: 's', segmentId: `${line}`, revision: 1, state: 'final', text, speakerId: `${line % 3}` }
  return backend.control({ do: 'push', messageId: CAPTION_MESSAGE_ID.segment, data: { ...data, startMs: 1e6 + line } })
}

/** The script time of each frame while captions arrive and are typed out, shortest first. */
async function measureFrames(page: Page, backend: Backend): Promise<number[]> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  async function scriptMs(): Promise<number> {
    const expression = 'new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))'
    await session.send('Runtime.evaluate', { expression, awaitPromise: true })
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN)
  }

  const frames: number[] = []
  let before = await scriptMs()
  for (let frame = 0; frame < ADDED * FRAMES_PER_CAPTION; frame += 1) {
    if (frame % FRAMES_PER_CAPTION === 0) await say(backend, LIST_LENGTH + 1 + frame / FRAMES_PER_CAPTION)
    const after = await scriptMs()
    frames.push(after - before)
    before = after
  }
  await page.getByText(`gate ${LIST_LENGTH + ADDED} by hand.`).waitFor()
  return frames.sort((a, b) => a - b)
}

/** The longest time for which the page does nothing else while the recording's manifest is saved, shortest first. */
async function measureSaves(page: Page): Promise<number[]> {
  const blocks: number[] = []
  await page.getByRole('textbox', { name: 'Title' }).focus()
  for (let save = 0; save < SAVES; save += 1) {
    const longest = page.evaluate(async () => {
      const { port1, port2 } = new MessageChannel()
      const start = performance.now()
      let [last, longest] = [start, 0]
      while (last < start + 1000) {
        await new Promise((resolve) => {
          port1.onmessage = resolve
          port2.postMessage(null)
        })
        const now = performance.now()
        longest = Math.max(longest, now - last)
        last = now
      }
      return longest
    })
    await page.keyboard.type('x')
    blocks.push(await longest)
  }
  return blocks.sort((a, b) => a - b)
}

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  await backend.control({ do: 'hear', text: 'The wheel turns.' })
  const { configFolder } = await createBenchFolders('ida', 'off')
  const env = { TESSALOOM_API_URL: backend.apiUrl, HOST_FAKE_CAMERA: '1' }
  const application = await startApplication({ configFolder, env })
  try {
    const page = await retry(
      () => application.pages().find((each) => each.url().startsWith('http')) ?? Promise.reject(),
    )
    await startFromSidebar(page)
    await page.getByText('The wheel turns.').first().waitFor()
    for (let line = 1; line <= LIST_LENGTH; line += 1) await say(backend, line)
    await page.getByText(`gate ${LIST_LENGTH} by hand.`).waitFor()
    const frames = await measureFrames(page, backend)
    const at = (share: number) => `${frames[Math.ceil(share * frames.length) - 1]?.toFixed(1)} ms`
    const what = `Script per frame while captions join a list of ${LIST_LENGTH}, 95 of 100`
    const saves = await measureSaves(page)
    return [
      { what, value: `${at(0.95)} (99: ${at(0.99)}, worst: ${at(1)})`, aim: 'under 8 ms' },
      {
        what: `Longest block of the page by a save beside ${LIST_LENGTH} captions, half of ${SAVES}`,
        value: `${saves[SAVES / 2]?.toFixed(1)} ms (worst: ${saves.at(-1)?.toFixed(1)} ms)`,
        aim: 'under 16 ms',
      },
    ]
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}
