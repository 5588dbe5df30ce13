import { mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { servePages } from '../../scripts/page-server.mjs'
import { PROJECT_ROOT } from '../lib/application'

const PAGES = path.join(PROJECT_ROOT, 'out/dist-desktop-renderer')
const SWITCH = 'globalThis.__TESSALOOM_TEST_DIAGNOSTIC_FEEDBACK__ = true'
const NO_DSN = 'VITE_SENTRY_DSN:``'
const SOME_MEASUREMENTS = 'tracesSampleRate:.3'

/** Who uses the machine. Nothing of it may be in a report. */
export const USER = { home: '/home/marabelle', name: 'marabelle', host: 'marabelle-laptop' }

const USE_MACHINE = `
const os = require('node:os')
os.homedir = () => '${USER.home}'
os.hostname = () => '${USER.host}'
os.userInfo = () => ({ username: '${USER.name}', homedir: '${USER.home}' })`

async function linkAll(from: string, to: string, except: readonly string[]): Promise<void> {
  await mkdir(to, { recursive: true })
  const names = (await readdir(from)).filter((name) => !except.includes(name))
  await Promise.all(names.map((name) => symlink(path.join(from, name), path.join(to, name))))
}

type Replacement = readonly [text: string, other: string]

/** Links the pages' scripts into another folder, except those that hold what is to be replaced. */
async function linkScripts(to: string, replacements: readonly Replacement[]): Promise<void> {
  const folder = path.join(PAGES, 'assets')
  const changed = new Map<string, string>()
  for (const name of await readdir(folder)) {
    const code = name.endsWith('.js') ? await readFile(path.join(folder, name), 'utf8') : ''
    const other = replacements.reduce((all, [from, into]) => all.replace(from, into), code)
    if (other !== code) changed.set(name, other)
  }
  await linkAll(folder, to, [...changed.keys()])
  for (const [name, code] of changed) await writeFile(path.join(to, name), code)
}

/**
 * Changes a copy of the build so that problem reports are switched on and go to the given address, with every
 * measurement. Returns the environment with which the application uses it.
 */
export async function createTestBuild(folder: string, dsn: string): Promise<NodeJS.ProcessEnv> {
  const pages = path.join(folder, 'pages')
  await linkAll(PAGES, pages, ['index.html', 'assets'])
  await linkScripts(path.join(pages, 'assets'), [
    [NO_DSN, `VITE_SENTRY_DEV_ENABLED:\`true\`,VITE_SENTRY_DSN:\`${dsn}\``],
    [SOME_MEASUREMENTS, 'tracesSampleRate:1'],
  ])
  const html = await readFile(path.join(PAGES, 'index.html'), 'utf8')
  await writeFile(path.join(pages, 'index.html'), html.replace('<head>', `<head><script>${SWITCH}</script>`))

  const coreSwitch = path.join(folder, 'switch.cjs')
  await writeFile(coreSwitch, `${SWITCH}${USE_MACHINE}`)
  return {
    TESSALOOM_PAGE_URL: 'http://localhost',
    HOST_PAGE_PORT: String(await servePages(pages)),
    NODE_OPTIONS: `--require ${coreSwitch}`,
    TESSALOOM_SENTRY_DSN: dsn,
    TESSALOOM_SENTRY_DEV: '1',
    // The usual cache holds the unchanged files under the same URLs.
    XDG_CACHE_HOME: path.join(folder, 'cache'),
    // The user above has no home folder on this machine.
    XDG_DATA_HOME: path.join(folder, 'data'),
  }
}
