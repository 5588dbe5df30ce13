import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { expect } from '../lib/test'
import { ALT, CONTROL, openSettings, RIGHT_CONTROL, readVoiceSettings, test, waitForVoiceKeyboard } from './voice-user'

test('a chosen microphone, chord and word work at once in another program; a taken chord is refused', async ({
  user,
  launch,
}) => {
  const { desktop } = user
  const app = await launch({ env: user.env, voice: 'on' })
  const page = await openSettings(app, 'Vocabulary')
  await page.getByRole('textbox', { name: 'New words' }).fill('McAllister')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Remove “McAllister”' }).waitFor()
  await page.getByRole('button', { name: 'Voice keyboard' }).click()
  await user.activate(page)

  await page.getByRole('combobox', { name: 'Microphone' }).click()
  const meter = page.getByRole('img', { name: 'Input level' })
  const seen = await meter.evaluateHandle((element) => {
    const counts = [0]
    new MutationObserver(() => counts.push(element.querySelectorAll('[data-lit]').length)).observe(element, {
      attributes: true,
      subtree: true,
    })
    return counts
  })
  const choice = page.getByRole('option', { name: 'Microphone', exact: true })
  await choice.waitFor()
  await user.speak()
  const loudest = Math.max(...(await seen.jsonValue()))
  expect(loudest).toBeGreaterThan(2)
  expect(loudest).toBeLessThan(10)

  await page.keyboard.press('End')
  await expect.poll(() => choice.getAttribute('data-highlighted')).toBe('')
  await page.keyboard.press('Enter')
  await expect.poll(() => readVoiceSettings(app)).toMatchObject({ audioDevice: 'Microphone' })

  await waitForVoiceKeyboard(app)
  const field = page.getByRole('button', { name: 'Change dictation shortcut' })
  await field.click()
  // Presses count only once the key listener has entered its capture mode.
  await expect
    .poll(
      async () => {
        await desktop.xdotool('keydown', RIGHT_CONTROL, 'key', 'space', 'keyup', RIGHT_CONTROL, 'sleep', '0.3')
        return page.getByRole('alert').allTextContents()
      },
      { timeout: 20_000 },
    )
    .toEqual(['The other shortcut uses these keys. Choose different ones.'])
  await desktop.xdotool('keydown', CONTROL, ALT)
  await expect.poll(() => field.textContent()).toBe('Ctrl+Alt')
  await desktop.xdotool('key', 'k', 'keyup', ALT, CONTROL)
  await expect
    .poll(() => readVoiceSettings(app))
    .toMatchObject({ dictationShortcut: { keys: ['control', 'option', 'key_k'] } })
  expect(await field.textContent()).toBe('Ctrl+Alt+K')

  const note = path.join(desktop.folder, 'note.txt')
  await writeFile(note, '')
  desktop.start('mousepad', [note])
  await desktop.focus('mousepad')
  await user.say([CONTROL, ALT, 'k'], 'ask mcallister')
  await app.page.getByText('Ask McAllister.').waitFor()
  await expect
    .poll(async () => {
      await desktop.xdotool('key', 'ctrl+s')
      return (await readFile(note, 'utf8')).trim()
    })
    .toBe('Ask McAllister.')
})

test('a voice keyboard that failed to start says so and can be started again', async ({ user, launch }) => {
  const app = await launch({ env: user.env, voice: 'on' })
  const page = await openSettings(app)
  await waitForVoiceKeyboard(app)
  await page.context().route('**/voice-input-hud*', (route) => route.abort('connectionrefused'))
  const masterSwitch = page.getByRole('switch', { name: 'Speak instead of typing' })
  await masterSwitch.click()
  await page.getByRole('switch', { name: 'Speak instead of typing', checked: false }).waitFor()

  await masterSwitch.press('Space')
  const failure = page.getByText('The voice keyboard stopped working.')
  await failure.waitFor()
  await page.context().unrouteAll()
  await page.getByRole('button', { name: 'Retry' }).click()
  await waitForVoiceKeyboard(app)
  await failure.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Change dictation shortcut', disabled: false }).waitFor()
})
