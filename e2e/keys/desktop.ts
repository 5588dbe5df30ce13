import { type ChildProcess, execFile, type SpawnOptions, spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { promisify } from 'node:util'
import { vi } from 'vitest'

const run = promisify(execFile)

export interface Desktop {
  /** A folder that is deleted with the desktop. */
  readonly folder: string
  readonly env: NodeJS.ProcessEnv
  /** Starts a program that ends with the desktop at the latest. */
  start(command: string, args: readonly string[], options?: SpawnOptions): ChildProcess
  /** Presses keys and moves the mouse as a user would. */
  xdotool(...args: string[]): Promise<string>
  /** Waits until a window of this class has the focus. */
  focus(windowClass: string): Promise<void>
  close(): Promise<void>
}

function endOf(child: ChildProcess): Promise<unknown> {
  return child.exitCode === null && child.signalCode === null
    ? new Promise((resolve) => child.once('exit', resolve))
    : Promise.resolve()
}

/** Opens an X display of its own with a window manager. */
export async function openDesktop(): Promise<Desktop> {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-keys-'))
  const children: ChildProcess[] = []
  const env: NodeJS.ProcessEnv = { ...process.env, HOME: folder, GSETTINGS_BACKEND: 'memory', LC_ALL: 'C.UTF-8' }

  function start(command: string, args: readonly string[], options: SpawnOptions = {}): ChildProcess {
    const child = spawn(command, args, { stdio: 'ignore', ...options, env: { ...env, ...options.env } })
    children.push(child)
    return child
  }

  const server = start('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [display] = await new Promise<Buffer[]>((resolve) =>
    server.stdio[3]?.once('data', (data: Buffer) => resolve([data])),
  )
  env.DISPLAY = `:${String(display).trim()}`
  const ready = path.join(folder, 'window-manager')
  start('openbox', ['--startup', `touch ${ready}`])
  await vi.waitUntil(() => existsSync(ready), { timeout: 10_000 })

  const xdotool = async (...args: string[]) => (await run('xdotool', args, { env })).stdout.trim()

  return {
    folder,
    env,
    start,
    xdotool,
    async focus(windowClass) {
      await xdotool('search', '--sync', '--onlyvisible', '--class', windowClass, 'windowactivate', '--sync')
    },
    async close() {
      // The newest first: what still runs then finds the display it was started on.
      for (const child of children.reverse()) {
        child.kill()
        await endOf(child)
      }
      await rm(folder, { recursive: true, force: true, maxRetries: 3 })
    },
  }
}
