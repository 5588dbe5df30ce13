import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { expect } from '../lib/test'
import { FN, isListening } from '../lib/voice-desktop'
import { openSettings, test, waitForVoiceKeyboard } from '../settings/voice-user'
import { findOwnProcesses } from '../voice-input/own-processes'

test('of two applications on a desktop, one listens to the keys until it ends', { timeout: 120_000 }, async ({
  user,
  launch,
}) => {
  const { desktop, env } = user
  const letter = path.join(desktop.folder, 'letter.txt')
  async function readLetter(): Promise<string> {
    await desktop.xdotool('key', 'ctrl+s')
    return (await readFile(letter, 'utf8')).trimEnd()
  }

  const first = await launch({ env: { ...env, TESSALOOM_NOTES: '/home/ida/notes' }, voice: 'on' })
  await waitForVoiceKeyboard(first)
  const next = await launch({ env, voice: 'on' })
  const settings = await openSettings(next)
  const notice = settings.getByText('Another tessaLoom uses the shortcuts: /home/ida/notes.').last()
  await notice.waitFor()

  await writeFile(letter, '')
  desktop.start('mousepad', [letter])
  await desktop.focus('mousepad')
  await user.say([FN], 'One.')
  await expect.poll(readLetter, { timeout: 10_000 }).toBe('One.')

  const isListener = ({ command }: { command: string }) => command.includes('bin/macos-fn-listener')
  for (const { id } of (await findOwnProcesses(first.configFolder)).filter(isListener)) process.kill(id, 'SIGKILL')
  await expect.poll(() => isListening(first.page)).toBe(false)
  await waitForVoiceKeyboard(first)
  expect(await isListening(next.page)).toBe(false)

  const setEnabled = (enabled: boolean) =>
    first.page.evaluate((patch) => window.__TESSALOOM__.voiceInput.updateSettings(patch), { enabled })
  await setEnabled(false)
  await waitForVoiceKeyboard(next)
  await notice.waitFor({ state: 'hidden' })
  await desktop.focus('mousepad')
  await user.say([FN], 'Two.')
  await expect.poll(readLetter, { timeout: 10_000 }).toBe('One.Two.')

  await setEnabled(true)
  await next.dispose()
  await waitForVoiceKeyboard(first)
})
