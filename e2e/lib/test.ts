import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { test as base, expect } from 'vitest'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { type Application, startApplication } from './application'
import { type Backend, startBackend } from './backend'
import { retry } from './retry'
import { prepareUserData, type UserDataOptions } from './user-data'

export { expect }

/** The account that a test is signed in to unless it names another. Every test has its own backend, so it is new. */
export const ACCOUNT = 'ida'

/** By default signed in, and without the voice keyboard. */
export interface LaunchOptions extends Partial<UserDataOptions> {
  /** Such as `DISPLAY` of `openDesktop` or `PULSE_SERVER` of `openVirtualMicrophone`; by default there is neither. */
  readonly env?: NodeJS.ProcessEnv
  readonly args?: readonly string[]
  /** Runs before the first start, to put files into the user-data folder. */
  prepare?(userData: string): Promise<void>
}

interface RestartOptions extends Pick<LaunchOptions, 'env' | 'args'> {
  /** Ends the application with SIGKILL instead of asking it to quit. */
  readonly kill?: boolean
}

export interface LaunchedApp extends Application {
  /** The page of the main window. */
  readonly page: Page
  readonly userData: string
  /** Shows a route in the main window without reloading its page. */
  navigate(route: string): Promise<void>
  /** Ends this run, if it has not ended yet, and starts another on the same data. */
  restart(options?: RestartOptions): Promise<LaunchedApp>
}

interface Fixtures {
  backend: Backend
  /** Patterns of faults that the test provokes on purpose. Every other fault of the application fails the test. */
  expectedFaults: RegExp[]
  launch(options?: LaunchOptions): Promise<LaunchedApp>
  /** The result of `launch()`. */
  app: LaunchedApp
}

const SECONDARY_WINDOW = /^\/(voice-input-|content-window|settings|permission-access|recording-dock)/

export const test = base.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads a fixture's dependencies from this pattern
  backend: async ({}, use) => {
    const backend = await startBackend()
    await use(backend)
    await backend.dispose()
  },

  // biome-ignore lint/correctness/noEmptyPattern: as above
  expectedFaults: ({}, use) => use([]),

  launch: async ({ backend, expectedFaults }, use) => {
    const runs: Application[] = []
    const folders: string[] = []

    async function run(configFolder: string, { env, args }: LaunchOptions): Promise<LaunchedApp> {
      const application = await startApplication({
        configFolder,
        args,
        env: { TESSALOOM_API_URL: backend.apiUrl, ...env },
      })
      runs.push(application)
      const page = await findMainPage(application)
      return {
        ...application,
        page,
        userData: userDataOf(configFolder, env),
        navigate: (route) => navigate(page, route),
        async restart(options = {}) {
          if (!options.kill) await application.quit()
          await application.dispose({ keepFolder: true })
          return run(configFolder, { env: { ...env, ...options.env }, args: options.args })
        },
      }
    }

    await use(async (options = {}) => {
      const { account = ACCOUNT, voice = 'off' } = options
      const configFolder = await mkdtemp(path.join(tmpdir(), 'tessaloom-app-'))
      folders.push(configFolder)
      const userData = userDataOf(configFolder, options.env)
      await prepareUserData(userData, { account, voice })
      await options.prepare?.(userData)
      return run(configFolder, options)
    })

    await Promise.all(runs.map((application) => application.dispose({ keepFolder: true })))
    await Promise.all(folders.map((folder) => rm(folder, { recursive: true, force: true, maxRetries: 10 })))
    const faults = runs.flatMap((application) => application.faults())
    expect(faults.filter((fault) => !expectedFaults.some((pattern) => pattern.test(fault)))).toEqual([])
  },

  app: async ({ launch }, use) => use(await launch()),
})

function userDataOf(configFolder: string, env: NodeJS.ProcessEnv = {}): string {
  const { packagedUserDataDirName, devUserDataDirName } = desktopIdentity
  return path.join(configFolder, env.HOST_PACKAGED ? packagedUserDataDirName : devUserDataDirName)
}

function findMainPage(application: Application): Promise<Page> {
  return retry(() => {
    const page = application.pages().find((candidate) => {
      const { protocol, pathname } = new URL(candidate.url())
      return protocol === 'http:' && !SECONDARY_WINDOW.test(pathname)
    })
    if (page === undefined) throw new Error('There is no main window')
    return page
  })
}

/** Shows a route in any window without reloading its page. */
export async function navigate(page: Page, route: string): Promise<void> {
  // The router follows changes of the history, but the start's own redirect would replace this one.
  await page.waitForURL(({ pathname }) => pathname !== '/')
  await page.evaluate((target) => {
    const index: number = history.state?.__TSR_index ?? 0
    history.pushState({ __TSR_index: index + 1, __TSR_key: crypto.randomUUID() }, '', target)
  }, route)
}
