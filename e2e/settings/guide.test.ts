import type { Page } from 'playwright-core'
import { expect } from '../lib/test'
import { FN } from '../lib/voice-desktop'
import { ALT, CONTROL, openSettings, RIGHT_CONTROL, readVoiceSettings, test, type VoiceUser } from './voice-user'

/** The key listener may still be starting, so the first presses can go unnoticed. */
async function pressUntilNoticed(user: VoiceUser, guide: Page, keys: readonly string[]): Promise<void> {
  await user.activate(guide)
  async function press(): Promise<boolean> {
    await user.desktop.xdotool('keydown', ...keys, 'sleep', '0.2', 'keyup', ...keys, 'sleep', '0.2')
    return guide.getByText('The shortcut works.').isVisible()
  }
  await expect.poll(press, { timeout: 20_000 }).toBe(true)
}

test('a new user grants, presses, dictates, rewrites and asks, and is not guided again', { timeout: 180_000 }, async ({
  user,
  launch,
  backend,
}) => {
  await user.setPrivacy({ accessibility: 'denied', microphone: 'denied' })
  const app = await launch({ env: user.env, voice: 'new' })
  await app.navigate('/voice-keyboard')
  const guide = await app.findPage('/permission-access')
  const next = guide.getByRole('button', { name: 'Continue' })
  const box = guide.getByRole('textbox', { name: 'Practice text' })

  await guide.getByRole('button', { name: 'Allow Type into other apps' }).waitFor()
  expect(await next.isDisabled()).toBe(true)
  await guide.getByRole('button', { name: 'Allow Type into other apps' }).click()
  // The user grants both in the system's settings and comes back.
  await app.nextCall('shell.openExternal')
  await user.setPrivacy({})
  await user.activate(app.page)
  await user.activate(guide)
  await guide.getByText('Both are allowed.').waitFor()
  await user.desktop.xdotool('key', 'Return')

  await guide.getByText('the Ctrl key to the right of the space bar').waitFor()
  await pressUntilNoticed(user, guide, [RIGHT_CONTROL])
  await user.desktop.xdotool('key', 'Return')

  await box.waitFor()
  await user.say([FN], '')
  await guide.getByText('No text arrived.').waitFor()
  await user.say([FN], 'um we meet at nine')
  await guide.getByText('Here are your words.').waitFor()
  expect(await box.inputValue()).toBe('Um we meet at nine.')
  await backend.control({ do: 'rule', path: '/ai/completions', status: 503 })
  await guide.getByRole('switch', { name: 'Deep polish' }).click()
  await guide.getByText('The text was not polished.').waitFor()
  await guide.getByRole('switch', { name: 'Deep polish' }).press('Space')
  await guide.getByText('The filler words are gone').waitFor()
  expect(await box.inputValue()).toBe('We meet at nine.')
  await next.click()

  await guide.getByText('With the text selected').waitFor()
  await user.say([FN], 'Make it shorter.')
  await guide.getByText('Rewritten in place.').waitFor()
  expect(await box.inputValue()).toBe('The meeting moves to Friday at ten.')
  await next.click()

  await guide.getByText('What notes do I have?').waitFor()
  await user.say([FN, 'space'], 'What notes do I have?')
  await guide.getByText('Answered').waitFor()
  await (await app.findPage('/voice-input-popup')).getByRole('dialog').getByText('Your latest notes').waitFor()
  await next.click()
  await Promise.all([guide.waitForEvent('close'), guide.getByRole('button', { name: 'Finish' }).click()])
  expect(await readVoiceSettings(app)).toMatchObject({
    guideCompleted: true,
    enabled: true,
    dictationPostProcessLevel: 2,
  })

  const setCompleted = (guideCompleted: boolean) =>
    app.page.evaluate((patch) => window.__TESSALOOM__.voiceInput.updateSettings(patch), { guideCompleted })
  await setCompleted(false)
  await app.page.getByRole('button', { name: 'Delete all' }).click()
  await app.page.getByRole('dialog').getByRole('button', { name: 'Delete all' }).click()
  await app.page.getByRole('button', { name: 'Show me how' }).and(app.page.locator(':focus')).waitFor()
  await app.page.waitForTimeout(1000)
  expect(app.pages().filter((page) => page.url().includes('permission-access'))).toEqual([])
  await setCompleted(true)
  const second = await app.restart()
  await second.navigate('/voice-keyboard')
  await second.page.getByRole('button', { name: 'Show me how' }).waitFor()
  await second.page.getByRole('button', { name: 'Voice keyboard settings' }).click()
  await second.findPage('/settings')
  expect(second.pages().filter((page) => page.url().includes('permission-access'))).toEqual([])
})

test('a practice run turns the voice keyboard on, and other keys can be chosen in it', async ({ user, launch }) => {
  const app = await launch({ env: user.env, voice: 'on' })
  const settings = await openSettings(app)
  await settings.getByRole('switch', { name: 'Speak instead of typing' }).click()
  await expect.poll(() => readVoiceSettings(app)).toMatchObject({ enabled: false })
  await settings.getByRole('button', { name: 'Start practice' }).click()
  const guide = await app.findPage(/^\/permission-access.*practice=1/)
  const otherKeys = guide.getByRole('button', { name: 'Ctrl + Alt' })
  await otherKeys.press('Enter')
  await expect
    .poll(() => readVoiceSettings(app))
    .toMatchObject({
      enabled: true,
      dictationShortcut: { keys: ['control', 'option'] },
      assistantShortcut: { keys: ['control', 'option', 'space'] },
    })
  await otherKeys.and(guide.locator(':focus')).waitFor()
  await pressUntilNoticed(user, guide, [CONTROL, ALT])
  await Promise.all([guide.waitForEvent('close'), user.desktop.xdotool('key', 'Escape')])
})

test('who holds the keys on a computer without sound is told so, not to hold them longer', async ({ user, launch }) => {
  const app = await launch({ env: { ...user.env, PULSE_SERVER: 'unix:/nowhere' }, voice: 'on' })
  const settings = await openSettings(app)
  await settings.getByRole('button', { name: 'Start practice' }).click()
  const guide = await app.findPage(/^\/permission-access.*practice=1/)
  await pressUntilNoticed(user, guide, [RIGHT_CONTROL])
  await guide.getByRole('button', { name: 'Continue' }).click()
  await guide.getByRole('textbox', { name: 'Practice text' }).waitFor()
  await user.desktop.xdotool('keydown', FN, 'sleep', '1.5', 'keyup', FN)
  await guide.getByText('No microphone found. Connect one').waitFor()
})
