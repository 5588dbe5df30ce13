import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { accountButton, signInByCode } from '../lib/account-menu'
import { type Application, startApplication } from '../lib/application'
import { type Backend, startBackend } from '../lib/backend'
import { type Desktop, openDesktop } from '../lib/desktop'
import { openSoundRoom, type SoundRoom } from '../recording/sound-room'

/** The backend names an account after its address. */
export const ACCOUNT = 'marabelle@reading-room.example'

const MAIN_ROUTE = /^\/(?!voice-input-|content-window|settings|permission-access|recording-dock)/

/** What outlives the application. */
export interface Surroundings {
  readonly backend: Backend
  readonly desktop: Desktop
  readonly configFolder: string
  readonly userData: string
  readonly env: NodeJS.ProcessEnv
  /** What core and pages have printed in all runs. */
  output(): string
  /** Starts the application on the data of its earlier runs, in a room where somebody talks. */
  start(): Promise<Session>
  close(): Promise<void>
}

/** A run of the application. */
export interface Session {
  readonly application: Application
  /** The page of the main window. */
  readonly page: Page
}

export async function openSurroundings(): Promise<Surroundings> {
  const [backend, desktop] = await Promise.all([startBackend(), openDesktop()])
  const configFolder = await mkdtemp(path.join(tmpdir(), 'tessaloom-endure-'))
  const userData = path.join(configFolder, desktopIdentity.devUserDataDirName)
  await mkdir(userData)
  await writeFile(path.join(userData, 'voice-input-settings.json'), '{"guideCompleted":true,"enabled":true}')
  const env = {
    XDG_CONFIG_HOME: configFolder,
    // A killed browser leaves its temporary files.
    TMPDIR: configFolder,
    DISPLAY: desktop.env.DISPLAY,
    TESSALOOM_API_URL: backend.apiUrl,
    TESSALOOM_SENTRY_DSN: `http://any@${new URL(backend.apiUrl).host}/outside/crashes/1`,
    TESSALOOM_SENTRY_DEV: '1',
  }
  const outputs: (() => string)[] = []
  let room: SoundRoom | undefined
  let application: Application | undefined
  let closing: Promise<void> | undefined

  async function closeAll(): Promise<void> {
    await application?.dispose({ keepFolder: true })
    await Promise.all([backend.dispose(), room?.close()])
    await desktop.close()
    await rm(configFolder, { recursive: true, force: true, maxRetries: 10 })
  }

  return {
    backend,
    desktop,
    configFolder,
    userData,
    env,
    output: () => outputs.map((read) => read()).join('\n'),
    async start() {
      // A sound server does not survive many killed clients.
      await room?.close()
      room = await openSoundRoom()
      room.say('voice')
      application = await startApplication({ configFolder, env: { ...env, ...room.env } })
      const page = await application.findPage(MAIN_ROUTE)
      page.context().on('console', (message) => {
        const text = message.text()
        outputs.push(() => text)
      })
      outputs.push(application.output)
      await page.waitForURL(({ pathname }) => pathname !== '/')
      return { application, page }
    },
    close: () => {
      closing ??= closeAll()
      return closing
    },
  }
}

/** Returns whether the user was still signed in. */
export async function ensureSignedIn({ page }: Session): Promise<boolean> {
  await accountButton(page).or(page.getByLabel('E-mail address')).first().waitFor()
  if (await accountButton(page).isVisible()) return true
  await signInByCode(page, ACCOUNT)
  return false
}

export async function readToken({ page }: Session): Promise<string> {
  const reply = await page.evaluate(() => window.__TESSALOOM__.auth.get())
  if (!reply.success || !reply.data) throw new Error('Nobody is signed in')
  return reply.data
}
