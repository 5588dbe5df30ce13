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

export const ACCOUNT = 'marabelle'

const MAIN_ROUTE = /^\/(?!voice-input-|content-window|settings|permission-access|recording-dock)/

/** Everything around the application that outlives it. */
export interface Surroundings {
  readonly backend: Backend
  readonly desktop: Desktop
  readonly room: SoundRoom
  readonly configFolder: string
  readonly userData: string
  readonly env: NodeJS.ProcessEnv
  /** What each start has written to the terminal. */
  readonly outputs: (() => string)[]
  close(): Promise<void>
}

export interface Session {
  readonly application: Application
  /** The page of the main window. */
  readonly page: Page
}

export async function openSurroundings(): Promise<Surroundings> {
  const [backend, desktop, room] = await Promise.all([startBackend(), openDesktop(), openSoundRoom()])
  const configFolder = await mkdtemp(path.join(tmpdir(), 'tessaloom-endure-'))
  const userData = path.join(configFolder, desktopIdentity.devUserDataDirName)
  await mkdir(userData)
  await writeFile(path.join(userData, 'voice-input-settings.json'), '{"guideCompleted":true,"enabled":true}')
  return {
    backend,
    desktop,
    room,
    configFolder,
    userData,
    outputs: [],
    env: {
      XDG_CONFIG_HOME: configFolder,
      DISPLAY: desktop.env.DISPLAY,
      ...room.env,
      TESSALOOM_API_URL: backend.apiUrl,
      TESSALOOM_SENTRY_DSN: `http://any@${new URL(backend.apiUrl).host}/outside/crashes/1`,
      TESSALOOM_SENTRY_DEV: '1',
    },
    async close() {
      await Promise.all([backend.dispose(), room.close()])
      await desktop.close()
      await rm(configFolder, { recursive: true, force: true, maxRetries: 10 })
    },
  }
}

export async function startSession({ configFolder, env, outputs }: Surroundings): Promise<Session> {
  const application = await startApplication({ configFolder, env })
  outputs.push(application.output)
  const page = await application.findPage(MAIN_ROUTE)
  await page.waitForURL(({ pathname }) => pathname !== '/')
  return { application, page }
}

/** Whether the user is still signed in. Signs in otherwise. */
export async function ensureSignedIn({ page }: Session): Promise<boolean> {
  await accountButton(page).or(page.getByLabel('E-mail address')).first().waitFor()
  if (await accountButton(page).isVisible()) return true
  await signInByCode(page, `${ACCOUNT}@reading-room.example`)
  return false
}
