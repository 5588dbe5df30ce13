import { execFile } from 'node:child_process'
import { readdir, readFile, stat, truncate, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import type { BenchRow } from '#shared/bench/bench-row'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import { type Application, startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { SPOKEN } from '../lib/voice-desktop'
import { capsule, recordOn, startFromSidebar } from './recording-screen'
import { openSoundRoom } from './sound-room'

const run = promisify(execFile)

const HOUR_FRAMES = 3600 * 16_000
const FIRST_PAGE = /^\/(boards|voice-keyboard|ai)/

/** Two people who talk all the time, one on each channel. */
async function createHourOfSpeech(): Promise<Buffer> {
  const spoken = new Int16Array(new Uint8Array(await readFile(SPOKEN)).buffer)
  const samples = new Int16Array(2 * HOUR_FRAMES).map(
    (_, at) => spoken[((at >> 1) + (at & 1) * 20_000) % spoken.length] ?? 0,
  )
  return Buffer.from(samples.buffer)
}

async function timeReference(pcm: Buffer, folder: string): Promise<number> {
  const input = path.join(folder, 'hour.pcm')
  await writeFile(input, pcm)
  const startedAt = performance.now()
  const form = ['-f', 's16le', '-ar', '16000', '-ac', '2']
  await run('ffmpeg', [
    '-v',
    'error',
    ...form,
    '-i',
    input,
    '-c:a',
    'aac',
    '-b:a',
    '64k',
    '-movflags',
    'faststart',
    `${input}.m4a`,
  ])
  return performance.now() - startedAt
}

/** Finishes the interrupted recording, and times it until its M4A file is there. */
async function timeFinish(application: Application, m4a: string) {
  const page = await application.findPage(FIRST_PAGE)
  await page.getByRole('link', { name: /1:00:00$/ }).click()
  // The driver's own search and checks would run as tasks of the page, so the press is plain mouse input.
  const finish = await capsule(page).getByRole('button', { name: 'Finish' }).elementHandle()
  await sleep(3000)
  await finish?.hover()
  const tasks = await page.evaluateHandle(() => {
    const durations: number[] = []
    new PerformanceObserver((list) => durations.push(...list.getEntries().map(({ duration }) => duration))).observe({
      type: 'longtask',
    })
    return durations
  })
  await page.mouse.down()
  await page.mouse.up()
  const startedAt = performance.now()
  while (!(await stat(m4a).catch(() => null))) await sleep(100)
  return { elapsedMs: performance.now() - startedAt, longTasks: await tasks.jsonValue() }
}

export async function measure(): Promise<BenchRow[]> {
  const [backend, room, pcm] = await Promise.all([startBackend(), openSoundRoom(), createHourOfSpeech()])
  const { configFolder, userData } = await createBenchFolders('ida', 'off')
  const start = () => startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl, ...room.env } })
  let application = await start()
  try {
    const page = await application.findPage(FIRST_PAGE)
    await startFromSidebar(page)
    await recordOn(page)
    await application.dispose({ keepFolder: true })

    // The next start takes over whatever the interrupted recording's file holds.
    const names = await readdir(path.join(userData, 'recordings'))
    const folder = path.join(userData, 'recordings', names.find((name) => name.startsWith('local-')) ?? '')
    await truncate(path.join(folder, 'pcm.bin'), PCM_HEADER_BYTES)
    await writeFile(path.join(folder, 'pcm.bin'), pcm, { flag: 'a' })
    const referenceMs = await timeReference(pcm, configFolder)
    application = await start()
    const { elapsedMs, longTasks } = await timeFinish(application, path.join(folder, 'audio.m4a'))

    const probe = [
      '-v',
      'error',
      '-show_entries',
      'stream=duration_ts',
      '-of',
      'csv=p=0',
      path.join(folder, 'audio.m4a'),
    ]
    const frames = Number((await run('ffprobe', probe)).stdout)
    if (frames !== HOUR_FRAMES) throw new Error(`The M4A file holds ${frames} frames`)
    return [
      {
        what: 'one hour of two channels to M4A, against ffmpeg',
        value: `${(elapsedMs / referenceMs).toFixed(2)} x (${(elapsedMs / 1000).toFixed(1)} s)`,
        aim: 'under 2 x',
      },
      {
        what: 'tasks over 50 ms on the page meanwhile',
        value: [longTasks.length, ...longTasks.map((ms) => `(${ms} ms)`)].join(' '),
        aim: 'none',
      },
    ]
  } finally {
    await application.dispose()
    await Promise.all([backend.dispose(), room.close()])
  }
}
