import { mkdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { pcmToWav } from '#shared/audio/wav'
import { signInByCode } from './account-menu'
import { type Application, startApplication } from './application'
import { type Backend, type BackendChoice, startBackend } from './backend'
import { type Desktop, openDesktop } from './desktop'
import { retry } from './retry'
import { openVirtualMicrophone, type VirtualMicrophone } from './virtual-microphone'

/** The key code of laptops' Fn key, which is the dictation chord of a new user. */
export const FN = '151'
/** Comes with Debian's pocketsphinx-testdata. */
export const SPOKEN = '/usr/share/pocketsphinx/test/data/goforward.raw'
export const SPOKEN_TEXT = 'Go forward ten meters.'
/** Real speech recognition is slow on a busy machine. */
export const RECOGNITION_TIMEOUT_MS = 30_000
/** More than the window manager's frame adds to a window's width. */
const FRAME_PX = 20

export interface VoiceDesktop {
  readonly desktop: Desktop
  readonly backend: Backend
  readonly application: Application
  readonly main: Page
  /** The pages of the two overlays. */
  readonly hud: Page
  readonly popup: Page
  /** A folder for everything temporary that the application writes. */
  readonly temporaryFolder: string
  setPrivacy(privacy: Record<string, string>): Promise<void>
  pressFn(): Promise<unknown>
  releaseFn(): Promise<unknown>
  /** Says the spoken text, or what another file holds. */
  speak(wavFile?: string): Promise<void>
  /** Moves the mouse to the middle of what an overlay shows, and clicks. */
  click(element: Locator): Promise<void>
  /** Waits until the capsule's status text equals this; it is empty when the capsule is hidden. */
  capsuleSays(text: string): Promise<void>
  close(): Promise<void>
}

/** Whether the key listener is ready, which it is only for somebody who is signed in. */
export async function isListening(page: Page): Promise<boolean> {
  const reply = await page.evaluate(() => window.__TESSALOOM__.voiceInput.getDiagnostics())
  return reply.success && reply.data.nativeListenerStatus.kind === 'ready'
}

/** The width of the window that a click would reach. */
async function widthUnderPointer({ xdotool }: Desktop): Promise<number> {
  const readField = (reply: string, name: string) => reply.match(`${name}=(\\d+)`)?.[1] ?? ''
  const window = readField(await xdotool('getmouselocation', '--shell'), 'WINDOW')
  return Number(readField(await xdotool('getwindowgeometry', '--shell', window), 'WIDTH'))
}

/** Signs a new user in, and waits until the application listens to their keys. */
async function signIn(application: Application): Promise<Page> {
  const main = await application.findPage('/auth')
  // Keeps the guide from opening. Saving also restarts a voice keyboard whose start timed out on a busy machine.
  await retry(async () => {
    const reply = await main.evaluate(() => window.__TESSALOOM__.voiceInput.updateSettings({ guideCompleted: true }))
    if (!reply.success) throw new Error(reply.error.message)
  }, 30_000)
  await signInByCode(main, 'ida@reading-room.example')
  await retry(async () => {
    if (!(await isListening(main))) throw new Error('The key listener is not ready')
  })
  return main
}

/** A desktop with a microphone, a backend with speech recognition, and a signed-in application. */
export async function openVoiceDesktop({ listens }: BackendChoice = { listens: true }): Promise<VoiceDesktop> {
  const [desktop, microphone, backend] = await Promise.all([
    openDesktop(),
    openVirtualMicrophone(),
    startBackend({ listens }),
  ])
  async function closeSurroundings(): Promise<void> {
    await Promise.all([backend.dispose(), microphone.close()])
    await desktop.close()
  }
  try {
    const voice = await startVoiceApplication(desktop, microphone, backend)
    return {
      ...voice,
      async close() {
        await voice.close()
        await closeSurroundings()
      },
    }
  } catch (error) {
    await closeSurroundings()
    throw error
  }
}

async function startVoiceApplication(
  desktop: Desktop,
  microphone: VirtualMicrophone,
  backend: Backend,
): Promise<VoiceDesktop> {
  const inFolder = (name: string) => path.join(desktop.folder, name)
  const setPrivacy = (privacy: Record<string, string>) => writeFile(inFolder('privacy.json'), JSON.stringify(privacy))
  await setPrivacy({})
  const spoken = inFolder('spoken.wav')
  await writeFile(spoken, pcmToWav(await readFile(SPOKEN)))
  const temporaryFolder = inFolder('temporary')
  await mkdir(temporaryFolder)

  const application = await startApplication({
    env: {
      DISPLAY: desktop.env.DISPLAY,
      PULSE_SERVER: microphone.env.PULSE_SERVER,
      TESSALOOM_API_URL: backend.apiUrl,
      HOST_PRIVACY_FILE: inFolder('privacy.json'),
      TMPDIR: temporaryFolder,
    },
  })
  const main = await signIn(application).catch(async (error) => {
    await application.dispose()
    throw error
  })
  const [hud, popup] = await Promise.all([
    application.findPage('/voice-input-hud'),
    application.findPage('/voice-input-popup'),
  ])

  return {
    desktop,
    backend,
    application,
    main,
    hud,
    popup,
    temporaryFolder,
    setPrivacy,
    pressFn: () => desktop.xdotool('keydown', FN),
    releaseFn: () => desktop.xdotool('keyup', FN),
    speak: (wavFile = spoken) => microphone.speak(wavFile),
    async click(element) {
      // Waits until it is stable and not covered.
      await element.click({ trial: true })
      // An overlay lets clicks through until it has noticed the pointer over a control. A hand never rests quite still.
      let tremor = 0
      await retry(async () => {
        tremor = 1 - tremor
        // The window may still move to its place.
        const box = await element.boundingBox()
        const window = await element.page().evaluate(() => ({ x: screenX, y: screenY, width: innerWidth }))
        if (box === null) throw new Error('There is nothing to click')
        const x = Math.round(window.x + box.x + box.width / 2) + tremor
        const y = Math.round(window.y + box.y + box.height / 2)
        await desktop.xdotool('mousemove', String(x), String(y))
        const isOther = Math.abs((await widthUnderPointer(desktop)) - window.width) > FRAME_PX
        if (isOther) throw new Error('A click would fall through')
      })
      await desktop.xdotool('click', '1')
    },
    capsuleSays: (text) =>
      retry(async () => {
        const said = await hud.locator('output').last().textContent()
        if (said !== text) throw new Error(`The capsule says "${said}", not "${text}"`)
      }, RECOGNITION_TIMEOUT_MS),
    close: () => application.dispose(),
  }
}
