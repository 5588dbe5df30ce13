import { type ChildProcess, spawn } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { chromium } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'

const STARTS = 7
const SIGNED_IN_PAIRS = 10
const REQUESTS = 1000
const SETTLE_MS = 2000

const median = (values: number[]) => values.toSorted((left, right) => left - right)[Math.floor(values.length / 2)] ?? 0
const wait = (delayMs: number) => new Promise((resolve) => setTimeout(resolve, delayMs))

interface Run {
  readonly child: ChildProcess
  readonly startMs: number
  readonly folder: string
}

async function start(args: readonly string[], env: NodeJS.ProcessEnv = {}): Promise<Run> {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-bench-'))
  const startedAt = performance.now()
  const child = spawn(process.execPath, args, {
    env: { ...process.env, HEADLESS: '1', XDG_CONFIG_HOME: folder, ...env },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  await new Promise<void>((resolve) => {
    createInterface({ input: child.stdout }).on('line', (line) => line === 'ready' && resolve())
  })
  return { child, startMs: performance.now() - startedAt, folder }
}

async function end({ child, folder }: Run): Promise<void> {
  child.kill('SIGKILL')
  await new Promise((resolve) => child.once('exit', resolve))
  await wait(300)
  await rm(folder, { recursive: true, force: true, maxRetries: 10 })
}

/** A process's private memory and its share of each mapped file, in kilobytes. */
function readMemory(pid: number): { own: number; files: Map<string, number> } {
  const files = new Map<string, number>()
  for (const mapping of readFileSync(`/proc/${pid}/smaps`, 'utf8').split(/^(?=[\da-f]+-)/m)) {
    const [, , , device, inode] = mapping.split(/\s+/, 5)
    const file = `${device} ${inode}`
    const size = readField(mapping, 'Rss') - readField(mapping, 'Anonymous')
    if (inode !== '0') files.set(file, (files.get(file) ?? 0) + size)
  }
  return { own: readField(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'), 'Pss_Anon'), files }
}

function readField(text: string, name: string): number {
  return Number(new RegExp(`^${name}:\\s+(\\d+)`, 'm').exec(text)?.[1] ?? 0)
}

/**
 * The memory of a process and its children. A file mapped by several of them counts once and in full, so that other
 * browsers on this machine do not distort the ratio.
 */
function measureMemoryMb(root: number): number {
  const parents = new Map<number, number>()
  for (const name of readdirSync('/proc')) {
    if (!/^\d+$/.test(name)) continue
    try {
      const stat = readFileSync(`/proc/${name}/stat`, 'utf8')
      parents.set(Number(name), Number(stat.slice(stat.lastIndexOf(')') + 2).split(' ')[1]))
    } catch {
      // The process ended between the two reads.
    }
  }
  const isBelow = (pid: number): boolean => pid === root || (pid > 1 && isBelow(parents.get(pid) ?? 0))
  const files = new Map<string, number>()
  let kilobytes = 0
  for (const pid of parents.keys()) {
    if (!isBelow(pid)) continue
    try {
      const memory = readMemory(pid)
      kilobytes += memory.own
      for (const [name, size] of memory.files) files.set(name, Math.max(size, files.get(name) ?? 0))
    } catch {
      // As above.
    }
  }
  for (const size of files.values()) kilobytes += size
  return kilobytes / 1024
}

async function measureRequestMs(port: number): Promise<number> {
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  // The overlay pages may already exist. A first start shows the sign-in page.
  const page = browser
    .contexts()[0]
    ?.pages()
    .find((candidate) => candidate.url().includes('/auth'))
  if (page === undefined) throw new Error('The application has no window')
  const times = await page.evaluate(async (count) => {
    const { windows } = (globalThis as never as { __TESSALOOM__: { windows: { list(): Promise<unknown> } } })
      .__TESSALOOM__
    const measured: number[] = []
    for (let index = 0; index < count; index += 1) {
      const startedAt = performance.now()
      await windows.list()
      measured.push(performance.now() - startedAt)
    }
    return measured
  }, REQUESTS)
  await browser.close()
  return median(times)
}

/** From the start of a returning user to the mounted workspace, by the page's own clock. */
async function startSignedIn(configFolder: string, env: NodeJS.ProcessEnv): Promise<number> {
  const startedAt = Date.now()
  const application = await startApplication({ configFolder, env })
  try {
    const page = await application.findPage(/^\/(ai|boards)/)
    const mountedAt = await page.waitForFunction(() => {
      const [mark] = performance.getEntriesByName('workspace:mounted')
      return mark && performance.timeOrigin + mark.startTime
    })
    const startMs = Number(await mountedAt.jsonValue()) - startedAt
    await application.quit()
    return startMs
  } finally {
    await application.dispose({ keepFolder: true })
  }
}

/**
 * Alternates with a blank page, since a machine's speed changes within minutes. The browser keeps compiled code in its
 * cache, which all of a user's applications share: here, each of the two has its own.
 */
async function measureSignedInStart(blank: readonly string[]): Promise<{ ratio: number; startMs: number }> {
  const backend = await startBackend()
  const { configFolder } = await createBenchFolders('ida', 'on')
  const cacheOf = (name: string) => ({ XDG_CACHE_HOME: path.join(configFolder, 'caches', name) })
  const pairs: { startMs: number; ratio: number }[] = []
  try {
    for (let index = 0; index <= SIGNED_IN_PAIRS; index += 1) {
      const run = await start(blank, cacheOf('blank'))
      await end(run)
      const startMs = await startSignedIn(configFolder, {
        TESSALOOM_API_URL: backend.apiUrl,
        ...cacheOf('application'),
      })
      pairs.push({ startMs, ratio: startMs / run.startMs })
    }
  } finally {
    await backend.dispose()
    await rm(configFolder, { recursive: true, force: true, maxRetries: 10 })
  }
  // The first pair only fills the caches.
  const measured = pairs.slice(1)
  return { ratio: median(measured.map(({ ratio }) => ratio)), startMs: median(measured.map(({ startMs }) => startMs)) }
}

interface ApplicationMeasurement {
  /** Start to first frame, against the bare runtime with a blank page. */
  readonly startRatio: number
  readonly startMs: number
  readonly requestMedianMs: number
  readonly memoryRatio: number
  readonly memoryMb: number
}

/** Compares the application with a blank page in the same runtime, alternating between them. */
async function measureApplication(root: string, blank: readonly string[]): Promise<ApplicationMeasurement> {
  const application = [path.join(root, 'scripts/app.mjs')]
  const times: Record<'application' | 'blank', number[]> = { application: [], blank: [] }
  const memory: Record<'application' | 'blank', number> = { application: 0, blank: 0 }
  for (let index = 0; index < STARTS; index += 1) {
    for (const [name, args] of [
      ['blank', blank],
      ['application', application],
    ] as const) {
      const run = await start(args)
      times[name].push(run.startMs)
      if (index === 0) {
        await wait(SETTLE_MS)
        memory[name] = measureMemoryMb(run.child.pid ?? 0)
      }
      await end(run)
    }
  }
  const debugPort = 20_000 + (process.pid % 10_000)
  const run = await start(application, { HOST_DEBUG_PORT: String(debugPort) })
  // Waits for deferred start-up work, so that it does not count as request time.
  await wait(SETTLE_MS)
  const requestMedianMs = await measureRequestMs(debugPort)
  await end(run)
  const startMs = median(times.application)
  return {
    startRatio: startMs / median(times.blank),
    startMs,
    requestMedianMs,
    memoryRatio: memory.application / memory.blank,
    memoryMb: memory.application,
  }
}

export async function measure(): Promise<BenchRow[]> {
  const root = process.cwd()
  const blank = ['--require', path.join(root, 'out/host/hook.cjs'), path.join(root, 'e2e/bench/blank-application.cjs')]
  const result = await measureApplication(root, blank)
  const signedIn = await measureSignedInStart(blank)
  return [
    {
      what: 'start to first frame, against a blank page',
      value: `${result.startRatio.toFixed(2)} x (${result.startMs.toFixed(0)} ms)`,
      aim: 'under 1.5 x',
    },
    {
      what: 'signed-in start to the workspace frame, against a blank page',
      value: `${signedIn.ratio.toFixed(2)} x (${signedIn.startMs.toFixed(0)} ms)`,
      aim: 'under 1.5 x',
    },
    {
      what: 'request from page to core and back, median',
      value: `${result.requestMedianMs.toFixed(2)} ms`,
      aim: 'under 1 ms',
    },
    {
      what: 'memory after start, against a blank page',
      value: `${result.memoryRatio.toFixed(2)} x (${result.memoryMb.toFixed(0)} MB)`,
      aim: 'under 1.4 x',
    },
  ]
}
