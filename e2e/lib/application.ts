import type { ChildProcess, ChildProcessByStdio } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { createConnection, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import { type Browser, chromium, type Page } from 'playwright-core'
import { retry } from './retry'
import { spawnTied } from './spawn-tied'

/** Tests and benchmarks run from here. Benchmarks are bundled, so their own location cannot be used. */
export const PROJECT_ROOT = process.cwd()

/** A new window loads a whole page, which is slow on a busy machine. */
const WINDOW_TIMEOUT_MS = 30_000
const START_TIMEOUT_MS = 60_000

/** A system call that the runtime recorded: a notification, an opened URL, a dialog. */
export interface RecordedCall {
  readonly number: number
  readonly name: string
  readonly details: unknown
}

export interface Application {
  readonly process: ChildProcess
  /** The folder in which the application keeps its data and its log. */
  readonly configFolder: string
  readonly output: () => string
  /** Uncaught errors of pages, and requests on channels that have no handler. */
  faults(): string[]
  /** The window that shows this route, as soon as there is one. */
  findPage(route: string | RegExp): Promise<Page>
  pages(): Page[]
  /** Talks to the runtime: see what it recorded, answer it, trigger events. */
  control(request: Record<string, unknown>): Promise<unknown>
  nextCall(name: string, after?: number): Promise<RecordedCall>
  /** Asks the application to quit and returns its exit code. */
  quit(): Promise<number | null>
  /** Kills it, and deletes its folder unless another run will reuse it. */
  dispose(options?: { readonly keepFolder?: boolean }): Promise<void>
}

export interface ApplicationOptions {
  readonly env?: NodeJS.ProcessEnv
  /** Reuses the data of an earlier run. */
  readonly configFolder?: string
  readonly args?: readonly string[]
  /** Starts the application instead of the usual script. */
  readonly script?: string
}

/** Picks a port below the ephemeral range, so that the system does not assign it to another program meanwhile. */
export async function findFreePort(): Promise<number> {
  const worker = Number(process.env.VITEST_POOL_ID ?? 0) % 12
  const port = 20_000 + worker * 1000 + Math.floor(Math.random() * 1000)
  const server = createServer().listen(port, '127.0.0.1')
  const isFree = await new Promise((resolve) => {
    server.once('listening', () => resolve(true)).once('error', () => resolve(false))
  })
  server.close()
  return isFree ? port : findFreePort()
}

export function exitOf(child: ChildProcess): Promise<number | null> {
  if (child.exitCode !== null || child.signalCode !== null) return Promise.resolve(child.exitCode)
  return new Promise((resolve) => child.once('exit', resolve))
}

/** On the desktop's message bus is the keychain of who runs the tests, with their own token. */
const NO_MESSAGE_BUS = 'disabled:'

/** Starts the built application without a display or a message bus, unless the environment gives it one. */
export function spawnApplication(
  env: NodeJS.ProcessEnv,
  args: readonly string[] = [],
  script = 'scripts/app.mjs',
): ChildProcessByStdio<null, Readable, Readable> {
  return spawnTied(process.execPath, [script, ...args], {
    cwd: PROJECT_ROOT,
    env: {
      ...process.env,
      DBUS_SESSION_BUS_ADDRESS: NO_MESSAGE_BUS,
      ...(env.DISPLAY === undefined && { HEADLESS: '1' }),
      ...env,
    },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
}

/** Starts the built application and waits until its main window is shown. */
export async function startApplication(options: ApplicationOptions = {}): Promise<Application> {
  const configFolder = options.configFolder ?? (await mkdtemp(path.join(tmpdir(), 'tessaloom-app-')))
  const debugPort = await findFreePort()
  const controlSocket = path.join(configFolder, 'control.sock')
  const child = spawnApplication(
    {
      XDG_CONFIG_HOME: configFolder,
      HOST_DEBUG_PORT: String(debugPort),
      HOST_CONTROL: controlSocket,
      ...options.env,
    },
    options.args,
    options.script,
  )

  let output = ''
  child.stderr.on('data', (text) => {
    output += text
  })
  const patience = setTimeout(() => child.kill('SIGKILL'), START_TIMEOUT_MS)
  await new Promise<void>((resolve, reject) => {
    child.once('exit', (code) => reject(new Error(`The application ended with ${code}:\n${output}`)))
    createInterface({ input: child.stdout }).on('line', (line) => {
      output += `${line}\n`
      if (line === 'ready') resolve()
    })
  }).finally(() => clearTimeout(patience))

  const browser: Browser = await chromium.connectOverCDP(`http://127.0.0.1:${debugPort}`)
  const pages = () => browser.contexts().flatMap((context) => context.pages())

  const pageErrors = new Set<string>()
  const addPageError = (error: Error) => pageErrors.add(error.stack || error.message)
  for (const context of browser.contexts()) {
    context.on('weberror', (event) => addPageError(event.error()))
    // The core answers for a page that holds its unload. Playwright would keep such a page open.
    context.on('dialog', (dialog) => {
      if (dialog.type() !== 'beforeunload') dialog.dismiss().catch(() => {})
    })
  }
  // Errors from before the connection are replayed; a window that closes meanwhile has none to give.
  for (const page of pages()) (await page.pageErrors().catch(() => [])).forEach(addPageError)

  async function control(request: Record<string, unknown>): Promise<unknown> {
    const socket = createConnection(controlSocket)
    socket.write(`${JSON.stringify(request)}\n`)
    for await (const line of createInterface({ input: socket })) {
      socket.destroy()
      const { result, error } = JSON.parse(line)
      if (error !== undefined) throw new Error(error)
      return result
    }
    throw new Error('The application did not answer')
  }

  return {
    process: child,
    configFolder,
    output: () => output,
    faults: () => [...pageErrors, ...(output.match(/No handler registered for '.*'/g) ?? [])],
    pages,
    findPage: (route) =>
      retry(() => {
        const found = pages().find((page) => {
          const { pathname, search } = new URL(page.url())
          return typeof route === 'string' ? pathname === route : route.test(pathname + search)
        })
        if (found === undefined) throw new Error(`No window shows ${route}`)
        return found
      }, WINDOW_TIMEOUT_MS),
    control,
    nextCall: (name, after = 0) => control({ command: 'next', name, after }) as Promise<RecordedCall>,
    async quit() {
      child.kill('SIGTERM')
      const patience = AbortSignal.timeout(20_000)
      const isStuck = new Promise<never>((_, reject) => {
        patience.addEventListener('abort', () => {
          const shown = pages().map((page) => page.url())
          reject(new Error(`The application does not end. It shows ${shown.join(', ')} and said:\n${output}`))
        })
      })
      return Promise.race([exitOf(child), isStuck])
    },
    async dispose({ keepFolder = false } = {}) {
      child.kill('SIGKILL')
      await exitOf(child)
      await browser.close().catch(() => {})
      if (!keepFolder) await rm(configFolder, { recursive: true, force: true, maxRetries: 10 })
    },
  }
}
