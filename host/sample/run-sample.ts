import { execFileSync, fork } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { rolldown } from 'rolldown'

// Scripts and tests run in the project's folder.
const source = path.resolve('host/sample')

/** Builds the runtime and the sample application, and returns the sample's folder. */
export async function buildSample(): Promise<string> {
  execFileSync(process.execPath, ['scripts/build.mjs', 'host'])
  const folder = mkdtempSync(path.join(tmpdir(), 'host-sample-'))
  copyFileSync(path.join(source, 'package.json'), path.join(folder, 'package.json'))
  for (const name of ['main', 'preload', 'counter']) {
    const bundle = await rolldown({ input: path.join(source, `${name}.ts`), external: ['electron'], platform: 'node' })
    await bundle.write({ file: path.join(folder, `${name}.js`), format: 'cjs' })
  }
  return folder
}

/** Starts the built sample, headless unless told otherwise, with its data in its own folder. */
export function launchSample(folder: string, args: string[] = [], environment: NodeJS.ProcessEnv = {}) {
  const child = fork(path.join(folder, 'main.js'), args, {
    execArgv: ['--require', path.resolve('out/host/hook.cjs')],
    env: {
      ...process.env,
      HEADLESS: '1',
      HOST_PACKAGED: '1',
      XDG_CONFIG_HOME: folder,
      XDG_DATA_HOME: folder,
      TMPDIR: folder,
      ...environment,
    },
  })
  child.setMaxListeners(0)
  const exited = once(child, 'exit')
  let lastOrder = 0

  /** The first message that has the given field. */
  function nextMessage<T>(field: string, value?: unknown): Promise<T> {
    return new Promise((resolve) => {
      child.on('message', function listener(message: Record<string, unknown>) {
        if (!(field in message) || (value !== undefined && message[field] !== value)) return
        child.off('message', listener)
        resolve(message as T)
      })
    })
  }

  async function run(place: 'page' | 'core', code: string): Promise<unknown> {
    lastOrder += 1
    const answer = nextMessage<{ value?: unknown; error?: string }>('id', lastOrder)
    child.send({ id: lastOrder, place, code })
    const { value, error } = await answer
    if (error !== undefined) throw new Error(error)
    return value
  }

  return {
    pid: Number(child.pid),
    ready: nextMessage('isReady'),
    secondLaunch: nextMessage<{ secondLaunch: string }>('secondLaunch'),
    /** Runs an expression in the page. */
    inPage: (code: string) => run('page', code),
    /** Runs statements in the core, with the sample's window and some Electron objects in scope. */
    inCore: (code: string) => run('core', code),
    async exitCode(): Promise<number | null> {
      const [code] = await exited
      return code
    },
    kill: (signal: NodeJS.Signals) => child.kill(signal),
  }
}
