import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { expect } from '../lib/test'
import { ALT, CONTROL, openSettings, RIGHT_CONTROL, readVoiceSettings, startVoiceKeyboard, test } from './voice-user'

test('a captured chord works at once in another program; a taken one is refused', async ({ user, launch }) => {
  const { desktop } = user
  const app = await launch({ env: user.env })
  await startVoiceKeyboard(app)
  const page = await openSettings(app, 'Vocabulary')
  await page.getByRole('textbox', { name: 'New words' }).fill('McAllister')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Remove “McAllister”' }).waitFor()
  await page.getByRole('button', { name: 'Voice keyboard' }).click()
  await user.activate(page)

  const field = page.getByRole('button', { name: 'Change dictation shortcut' })
  await field.waitFor()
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
    .toEqual(['The other shortcut has these keys. Choose different ones.'])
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

test('the level meter follows speech without reaching its end, and the chosen microphone is stored', async ({
  user,
  launch,
}) => {
  const app = await launch({ env: user.env })
  const page = await openSettings(app)
  await page.getByRole('button', { name: 'Microphone', exact: true }).click()
  const meter = page.getByRole('img', { name: 'Input level' })
  const seen = await meter.evaluateHandle((element) => {
    const counts = [0]
    new MutationObserver(() => counts.push(element.querySelectorAll('[data-lit]').length)).observe(element, {
      attributes: true,
      subtree: true,
    })
    return counts
  })
  const choice = page.getByRole('dialog').getByRole('button', { name: 'Microphone', exact: true })
  await choice.waitFor()
  await user.speak()
  const loudest = Math.max(...(await seen.jsonValue()))
  expect(loudest).toBeGreaterThan(2)
  expect(loudest).toBeLessThan(10)

  await choice.click()
  await expect.poll(() => readVoiceSettings(app)).toMatchObject({ audioDevice: 'Microphone' })
})

test('a voice keyboard that failed to start says so and can be started again', async ({ user, launch }) => {
  const app = await launch({ env: user.env })
  await startVoiceKeyboard(app)
  const page = await openSettings(app)
  await page.context().route('**/voice-input-hud*', (route) => route.abort('connectionrefused'))
  const masterSwitch = page.getByRole('switch', { name: 'Speak instead of typing' })
  await masterSwitch.click()
  await expect.poll(() => readVoiceSettings(app)).toMatchObject({ enabled: false })

  await masterSwitch.click()
  await page.getByText('The voice keyboard stopped working.').waitFor()
  await page.context().unrouteAll()
  // On a busy machine a start can time out, which leaves the button there.
  await expect
    .poll(
      async () => {
        await page
          .getByRole('button', { name: 'Retry', disabled: false })
          .evaluateAll((buttons: HTMLElement[]) => buttons[0]?.click())
        return page.getByRole('button', { name: 'Change dictation shortcut' }).isEnabled()
      },
      { timeout: 60_000, interval: 1000 },
    )
    .toBe(true)
  expect(await page.getByText('The voice keyboard stopped working.').count()).toBe(0)
})
