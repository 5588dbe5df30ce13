import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { type Application, startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { retry } from '../lib/retry'
import { createBenchFolders } from '../lib/user-data'
import { startFromSidebar } from './recording-screen'
import { openSoundRoom } from './sound-room'

const SETTLE_MS = 5000
const MEASURE_MS = 10_000
/** The simulation is hundreds of times faster than speech. Its freed buffers go back to the system only after a rest. */
const MEMORY_SETTLE_MS = 30_000
const STEREO_BYTES_PER_MINUTE = 60 * 16_000 * 4

function listProcesses({ process: core }: Application): number[] {
  const rows = execFileSync('ps', ['-eo', 'pid=,ppid='], { encoding: 'utf8' }).trim().split('\n')
  const pairs = rows.map((row) => row.trim().split(/\s+/).map(Number))
  const family = [core.pid ?? 0]
  for (const parent of family) for (const [pid = 0, ppid] of pairs) if (ppid === parent) family.push(pid)
  return family
}

function sumOverProcesses(application: Application, file: string, read: (text: string) => number): number {
  return listProcesses(application).reduce((sum, pid) => {
    try {
      return sum + (read(readFileSync(`/proc/${pid}/${file}`, 'utf8')) || 0)
    } catch {
      // The process has ended.
      return sum
    }
  }, 0)
}

/** In percent of one core. A tick is a hundredth of a second. */
async function measureProcessorShare(application: Application): Promise<number> {
  const readTicks = () =>
    sumOverProcesses(application, 'stat', (text) => {
      const fields = text.slice(text.lastIndexOf(')') + 2).split(' ')
      return Number(fields[11]) + Number(fields[12])
    })
  await sleep(SETTLE_MS)
  const before = readTicks()
  await sleep(MEASURE_MS)
  return (readTicks() - before) / (MEASURE_MS / 1000)
}

async function measureMemoryMb(application: Application, page: Page): Promise<number> {
  await sleep(MEMORY_SETTLE_MS)
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  await session.detach()
  return sumOverProcesses(application, 'smaps_rollup', (text) => Number(/^Pss_Anon:\s+(\d+)/m.exec(text)?.[1])) / 1024
}

/** Hands the real worker both sources as fast as it can store them. */
async function simulateMinutes(page: Page, pcmFile: string, minutes: number): Promise<void> {
  const worker = page.workers().find((candidate) => candidate.url().includes('pipeline'))
  for (let minute = 0; minute < minutes; minute += 1) {
    const { size } = await stat(pcmFile)
    await worker?.evaluate(() => {
      const send = (data: object) => self.dispatchEvent(new MessageEvent('message', { data }))
      for (let frame = 0; frame < 300; frame += 1) {
        send({ type: 'pcm-s16', source: 'microphone', buffer: new Int16Array(3200).fill(frame).buffer })
        send({ type: 'pcm-s16', source: 'system', buffer: new Int16Array(3200).fill(frame).buffer })
      }
    })
    while ((await stat(pcmFile)).size < size + 0.99 * STEREO_BYTES_PER_MINUTE) await sleep(10)
  }
}

async function measureRecording(application: Application, userData: string): Promise<BenchRow[]> {
  const page = await application.findPage(/^\/(ai|boards)/)
  await sleep(SETTLE_MS)
  const audio = { channelCount: 1, echoCancellation: true, noiseSuppression: false, autoGainControl: false }
  const held = await page.evaluateHandle((constraints) => navigator.mediaDevices.getUserMedia(constraints), { audio })
  const idleShare = await measureProcessorShare(application)
  await held.evaluate((stream) => stream.getTracks()[0]?.stop())

  await startFromSidebar(page)
  const share = await measureProcessorShare(application)
  const pcmFile = await retry(async () => {
    const names = await readdir(path.join(userData, 'recordings'), { recursive: true })
    return path.join(userData, 'recordings', names.find((name) => name.endsWith('pcm.bin')) ?? '')
  })
  await simulateMinutes(page, pcmFile, 1)
  const earlyMb = await measureMemoryMb(application, page)
  await simulateMinutes(page, pcmFile, 179)
  const lateMb = await measureMemoryMb(application, page)

  return [
    {
      what: 'processor share of recording, beyond an open microphone',
      value: `${(share - idleShare).toFixed(1)} % (${share.toFixed(1)} %)`,
      aim: 'at most 10 % of a core',
    },
    {
      what: 'memory after three hours of recording, against one minute',
      value: `${(lateMb / earlyMb).toFixed(2)} x (${lateMb.toFixed(0)} MB)`,
      aim: 'under 1.2 x',
    },
  ]
}

export async function measure(): Promise<BenchRow[]> {
  const [backend, room] = await Promise.all([startBackend(), openSoundRoom()])
  const { configFolder, userData } = await createBenchFolders('ida', 'on')
  const env = { TESSALOOM_API_URL: backend.apiUrl, ...room.env }
  const application = await startApplication({ configFolder, env })
  try {
    return await measureRecording(application, userData)
  } finally {
    await application.dispose()
    await Promise.all([backend.dispose(), room.close()])
  }
}
