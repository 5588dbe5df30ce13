import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { CAPTION_MESSAGE_ID } from '#shared/backend-api/caption-messages'
import type { BenchRow } from '#shared/bench/bench-row'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { startApplication } from '../lib/application'
import { type Backend, startBackend } from '../lib/backend'
import { retry } from '../lib/retry'
import { startFromSidebar } from './recording-screen'

const LIST_LENGTH = 5000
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

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  const configFolder = await mkdtemp(path.join(tmpdir(), 'tessaloom-bench-'))
  const userData = path.join(configFolder, desktopIdentity.devUserDataDirName)
  await mkdir(userData)
  await writeFile(path.join(userData, 'auth.json'), '{"token":"dev-ida"}')
  await writeFile(path.join(userData, 'voice-input-settings.json'), '{"guideCompleted":true,"enabled":false}')
  const env = { TESSALOOM_API_URL: backend.apiUrl, HOST_FAKE_CAMERA: '1' }
  const application = await startApplication({ configFolder, env })
  try {
    const page = await retry(
      () => application.pages().find((each) => each.url().startsWith('http')) ?? Promise.reject(),
    )
    await startFromSidebar(page)
    await page.getByText('heard').first().waitFor()
    for (let line = 1; line <= LIST_LENGTH; line += 1) await say(backend, line)
    await page.getByText(`gate ${LIST_LENGTH} by hand.`).waitFor()
    const frames = await measureFrames(page, backend)
    const at = (share: number) => `${frames[Math.ceil(share * frames.length) - 1]?.toFixed(1)} ms`
    const what = `Script per frame while captions join a list of ${LIST_LENGTH}, 95 of 100`
    return [{ what, value: `${at(0.95)} (99: ${at(0.99)}, worst: ${at(1)})`, aim: 'under 8 ms' }]
  } finally {
    await application.dispose()
    await backend.dispose()
  }
}
