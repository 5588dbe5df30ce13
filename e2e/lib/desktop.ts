import { type ChildProcess, execFile, type SpawnOptions } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Readable } from 'node:stream'
import { promisify } from 'node:util'
import { retry } from './retry'
import { spawnTied } from './spawn-tied'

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

/** Opens an X display of its own with a window manager. */
export async function openDesktop(): Promise<Desktop> {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-keys-'))
  const children: ChildProcess[] = []
  const env: NodeJS.ProcessEnv = { ...process.env, HOME: folder, GSETTINGS_BACKEND: 'memory', LC_ALL: 'C.UTF-8' }

  function start(command: string, args: readonly string[], options: SpawnOptions = {}): ChildProcess {
    const child = spawnTied(command, args, { stdio: 'ignore', ...options, env: { ...env, ...options.env } })
    children.push(child)
    return child
  }

  const server = start('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [display] = await once(server.stdio[3] as Readable, 'data')
  env.DISPLAY = `:${String(display).trim()}`
  const windowManager = start('openbox', ['--startup', 'echo ready'], { stdio: ['ignore', 'pipe', 'ignore'] })
  await once(windowManager.stdout as Readable, 'data')

  const xdotool = async (...args: string[]) => (await run('xdotool', args, { env })).stdout.trim()

  return {
    folder,
    env,
    start,
    xdotool,
    async focus(windowClass) {
      // Looking for a window fails when another one closes meanwhile.
      await retry(() =>
        xdotool('search', '--sync', '--onlyvisible', '--class', windowClass, 'windowactivate', '--sync'),
      )
    },
    async close() {
      // Newest first, so that the display outlives the programs on it.
      for (const child of children.reverse()) {
        if (child.exitCode !== null || child.signalCode !== null) continue
        child.kill()
        // A window manager sometimes hangs while it ends.
        const patience = setTimeout(() => child.kill('SIGKILL'), 5000)
        await once(child, 'exit')
        clearTimeout(patience)
      }
      await rm(folder, { recursive: true, force: true, maxRetries: 3 })
    },
  }
}
