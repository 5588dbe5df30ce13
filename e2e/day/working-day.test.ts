import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Locator } from 'playwright-core'
import { openAudio } from '../audio-workspace/recorded-note'
import { composer, messages } from '../chat/chat-page'
import { dropFiles, strip, writeFiles } from '../files/files'
import { accountButton, chooseFromAccountMenu } from '../lib/account-menu'
import { exitOf } from '../lib/application'
import type { Desktop } from '../lib/desktop'
import { expect } from '../lib/test'
import { FN } from '../lib/voice-desktop'
import { button, titleField } from '../note/note-page'
import { press, waitForNote } from '../recording/recording-screen'
import { test, waitForVoiceKeyboard } from '../settings/voice-user'

const DOUBLE_CLICK = ['--repeat', '2', '--delay', '80', '1']
const RIGHT_CLICK = ['3']

/** Clicks and types through the display, which also shows whether a window is in the way or has lost the focus. */
function handsOn({ xdotool }: Desktop) {
  async function click(target: Locator, how = ['1']): Promise<void> {
    // Waits until it is stable and not covered inside its page. A trial click would make a double click of it.
    await target.hover({ trial: true })
    const { x = 0, y = 0, width = 0, height = 0 } = (await target.boundingBox()) ?? {}
    const page = await target.page().evaluate(() => ({ left: screenX, top: screenY + outerHeight - innerHeight }))
    const point = [page.left + x + width / 2, page.top + y + height / 2].map((each) => String(Math.round(each)))
    await xdotool('mousemove', ...point, 'sleep', '0.1', 'click', ...how)
  }
  const type = (text: string) => xdotool('type', '--delay', '20', text)

  async function signIn(addressField: Locator, address: string): Promise<void> {
    const page = addressField.page()
    await click(addressField)
    await type(`${address}\n`)
    await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
    await type('0000')
    await accountButton(page).waitFor()
    await click(page.getByRole('tab', { name: 'Library' }))
  }
  return { click, type, signIn, key: (name: string) => xdotool('key', name) }
}

test('what a new user makes in a day is there after a restart, and not for somebody else', {
  timeout: 180_000,
}, async ({ user, launch, backend }) => {
  const hands = handsOn(user.desktop)
  const first = await launch({ account: null, voice: 'on', env: user.env })
  const { page } = first
  await hands.signIn(page.getByLabel('E-mail address'), 'marit@tide-mill.example')
  await waitForVoiceKeyboard(first)

  const letter = path.join(user.desktop.folder, 'letter.txt')
  await writeFile(letter, '')
  user.desktop.start('mousepad', [letter])
  await user.desktop.focus('mousepad')
  await user.say([FN], 'the miller comes at four')
  async function saveLetter(): Promise<string> {
    await hands.key('ctrl+s')
    return readFile(letter, 'utf8')
  }
  await expect.poll(saveLetter, { timeout: 30_000 }).toContain('The miller comes at four.')
  await hands.key('ctrl+q')

  await hands.click(button(page, 'New').first())
  await hands.click(page.getByRole('menuitem', { name: 'Start recording' }))
  await titleField(page).and(page.locator(':focus')).waitFor()
  await hands.type('Visit to the mill')
  await backend.control({ do: 'hear', text: 'The wheel turns.' })
  await user.speak()
  await page.getByRole('region', { name: 'Live captions' }).getByText('The wheel turns.').first().waitFor()
  await press(page, 'Markers')
  await hands.click(page.getByRole('button', { name: 'Mark this moment' }))
  await hands.type('Flood mark\n')
  await press(page, 'Finish')
  await waitForNote(page)

  await openAudio(page)
  await hands.click(page.getByRole('textbox', { name: 'Sentence' }).first(), DOUBLE_CLICK)
  await hands.key('End')
  await hands.type(' Corrected.')
  await hands.key('Escape')
  await hands.click(button(page.locator('[data-audio-workspace]'), 'Back').last())

  const [tides = ''] = await writeFiles(first, { 'tides.txt': 'High water at noon' })
  await dropFiles(page.locator('[data-slot="note-page"]'), [tides])
  await strip(page).getByText('tides.txt').waitFor()
  await hands.click(button(page, 'Side panel'))
  await composer(page).and(page.locator(':focus')).waitFor()
  await hands.type('When is high water?\n')
  await messages(page).getByText('tides.txt').waitFor()

  await hands.click(button(page, 'Notes'))
  await hands.click(page.getByText('Visit to the mill').first(), RIGHT_CLICK)
  await hands.click(page.getByRole('menuitem', { name: 'Move to folder' }))
  await hands.click(page.getByRole('menuitem', { name: 'Roof garden' }))
  await page.getByText('Moved to “Roof garden”').waitFor()

  await hands.click(page.getByRole('link', { name: 'Calendar' }))
  await hands.click(button(page, 'New event'))
  await page.getByRole('textbox', { name: 'Add a title' }).and(page.locator(':focus')).waitFor()
  await hands.type('Tea with the miller\n')
  await page.getByText('Event created').first().waitFor()

  await hands.key('ctrl+q')
  expect(await exitOf(first.process)).toBe(0)
  const second = await first.restart()
  await second.page.getByRole('link', { name: 'Calendar' }).click()
  await second.page.getByRole('button', { name: /^Tea with the miller/ }).waitFor()
  await hands.click(button(second.page, 'Roof garden'))
  await hands.click(second.page.getByText('Visit to the mill').first())
  await openAudio(second.page)
  await second.page.getByRole('textbox', { name: 'Sentence' }).filter({ hasText: 'Corrected.' }).waitFor()

  await chooseFromAccountMenu(second.page, 'Sign out')
  await hands.signIn(second.page.getByLabel('E-mail address'), 'noor@harbor.example')
  await hands.click(button(second.page, 'Notes'))
  await second.page.getByText('Interview with the lock keeper').first().waitFor()
  expect(await second.page.getByText('Visit to the mill').count()).toBe(0)
})
