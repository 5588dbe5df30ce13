import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { pcmToWav } from '#shared/audio/wav'
import { bringToFront } from '../lib/bring-to-front'
import { type Desktop, openDesktop } from '../lib/desktop'
import { test as base, expect, type LaunchedApp } from '../lib/test'
import { openVirtualMicrophone } from '../lib/virtual-microphone'
import { isListening, SPOKEN } from '../lib/voice-desktop'

// Key codes: given a modifier's name, xdotool presses further keys with it.
export const CONTROL = '37'
export const RIGHT_CONTROL = '105'
export const ALT = '64'

/** A person at a desktop, with real keys and a microphone. */
export interface VoiceUser {
  readonly desktop: Desktop
  /** The environment that puts the application on this desktop. */
  readonly env: NodeJS.ProcessEnv
  setPrivacy(privacy: Record<string, string>): Promise<void>
  /** Plays real speech into the microphone. */
  speak(): Promise<void>
  /** Holds the keys while speaking. The backend hears `text`. */
  say(keys: readonly string[], text: string): Promise<void>
  /** Gives the page's window the keyboard focus. */
  activate(page: Page): Promise<void>
}

export const test = base.extend<{ user: VoiceUser }>({
  user: async ({ backend }, use) => {
    const [desktop, microphone] = await Promise.all([openDesktop(), openVirtualMicrophone()])
    const privacyFile = path.join(desktop.folder, 'privacy.json')
    const speechFile = path.join(desktop.folder, 'speech.wav')
    const setPrivacy = (privacy: Record<string, string>) => writeFile(privacyFile, JSON.stringify(privacy))
    await setPrivacy({})
    await writeFile(speechFile, pcmToWav((await readFile(SPOKEN)).subarray(12_000, 64_000)))
    const speak = () => microphone.speak(speechFile)

    await use({
      desktop,
      env: { DISPLAY: desktop.env.DISPLAY, PULSE_SERVER: microphone.env.PULSE_SERVER, HOST_PRIVACY_FILE: privacyFile },
      setPrivacy,
      speak,
      async say(keys, text) {
        await backend.control({ do: 'speech', text })
        await desktop.xdotool('keydown', ...keys)
        await speak()
        await desktop.xdotool('keyup', ...keys.toReversed())
      },
      activate: bringToFront,
    })
    await microphone.close()
    await desktop.close()
  },
})

export async function waitForVoiceKeyboard({ page }: LaunchedApp): Promise<void> {
  await expect.poll(() => isListening(page), { timeout: 40_000 }).toBe(true)
}

/** Opens the settings window as the voice keyboard page does, and goes to a section. */
export async function openSettings(app: LaunchedApp, section = 'Voice keyboard'): Promise<Page> {
  await app.navigate('/voice-keyboard')
  await app.page.getByRole('button', { name: 'Voice keyboard settings' }).click()
  const page = await app.findPage('/settings')
  await page.getByRole('navigation').getByRole('button', { name: section }).click()
  await page.getByRole('heading', { name: section, level: 1 }).waitFor()
  return page
}

export async function readVoiceSettings({ userData }: LaunchedApp): Promise<unknown> {
  return JSON.parse(await readFile(path.join(userData, 'voice-input-settings.json'), 'utf8'))
}
