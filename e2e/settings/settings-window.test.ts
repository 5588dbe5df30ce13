import { chooseFromAccountMenu } from '../lib/account-menu'
import { ACCOUNT, expect, test } from '../lib/test'
import { prepareKill } from '../note/kill-application'
import { openNewNote, post } from '../note/note-page'
import { openSettings, readVoiceSettings } from './voice-user'

const PICTURE = 'packages/renderer/app/public/assets/icons/favicon-192.png'

test('there is one settings window, and its theme and language reach all windows', async ({ launch }) => {
  const app = await launch({ voice: 'on' })
  const page = await openSettings(app, 'Account')
  await app.page.reload()
  await app.page.getByRole('button', { name: 'Voice keyboard settings' }).click()
  await page.getByRole('heading', { name: 'Voice keyboard', level: 1 }).waitFor()
  expect(app.pages().filter((each) => each.url().includes('/settings'))).toHaveLength(1)

  await page.getByRole('button', { name: 'Appearance' }).click()
  await page.getByRole('radio', { name: 'Dark' }).check()
  await app.page.locator('html.dark').waitFor()
  await openNewNote(app.page)
  await page.getByRole('combobox', { name: 'Language' }).click()
  await page.getByRole('option', { name: 'Deutsch' }).click()
  await app.page.getByRole('tab', { name: 'Bibliothek' }).waitFor()
  await app.page.getByRole('textbox', { name: 'Memotext' }).waitFor()
  await page.getByRole('radiogroup', { name: 'Farbschema' }).waitFor()
})

test('a new name and picture survive a restart, and signing out closes the window', async ({ app, backend }) => {
  const page = await openSettings(app, 'Profile')
  await page.getByRole('button', { name: 'Edit name' }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill(' ')
  await page.keyboard.press('Enter')
  await page.getByText('Enter a name.').waitFor()
  await page.getByRole('textbox', { name: 'Name' }).fill('Ida Brandsen')
  await backend.control({ do: 'rule', path: '/user/profile/update', status: 400 })
  await page.keyboard.press('Enter')
  await page.getByText('The change was not saved. Try again.').waitFor()
  await page.getByRole('button', { name: 'Edit name' }).click()
  expect(await page.getByRole('textbox', { name: 'Name' }).inputValue()).toBe('Ida Brandsen')
  await page.keyboard.press('Enter')
  await page.getByText('Name saved').waitFor()
  expect(await backend.calls('/user/profile/update')).toHaveLength(2)

  const fileField = page.locator('input[type="file"]')
  await fileField.setInputFiles({ name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture') })
  await page.getByText('Choose a PNG, JPEG, WebP or GIF picture').first().waitFor()
  await fileField.setInputFiles(PICTURE)
  await page.getByText('Picture saved').waitFor()
  await app.page.getByText('Ida Brandsen').waitFor()

  const second = await app.restart()
  const account = await openSettings(second, 'Account')
  await account.getByRole('img', { name: 'Ida Brandsen' }).locator('img').waitFor()
  // On another device.
  await post(backend, ACCOUNT, '/user/profile/update', { name: 'Ida de Wit' })
  await account.getByRole('img', { name: 'Ida de Wit' }).waitFor()
  await Promise.all([account.waitForEvent('close'), chooseFromAccountMenu(second.page, 'Sign out')])
})

test('the vocabulary takes valid words only, and keeps typed ones while the backend is away', async ({
  app,
  backend,
}) => {
  const page = await openSettings(app, 'Vocabulary')
  const field = page.getByRole('textbox', { name: 'New words' })
  const words = page.getByRole('list', { name: 'Your words' }).getByRole('listitem')
  await field.fill('Joost, tide mill')
  await field.press('Enter')
  await expect.poll(() => words.allTextContents()).toEqual(['Joost', 'tide mill'])

  await backend.control({ do: 'rule', path: '/user/setting/update', status: 503 })
  await field.fill('JOOST, Quay')
  await page.getByText('Already in your vocabulary: JOOST').waitFor()
  await field.press('Enter')
  await page.locator('[data-type="error"]').first().waitFor()
  expect(await field.inputValue()).toBe('JOOST, Quay')
  await field.press('Enter')
  await expect.poll(() => field.inputValue()).toBe('JOOST')
  await page.getByRole('button', { name: 'Contacts' }).click()
  // Earlier versions stored the bare text.
  await page.evaluate(() => {
    const key = Object.keys(localStorage).find((each) => each.startsWith('tessaloom.unsaved.vocabulary:')) ?? ''
    localStorage.setItem(key, JSON.parse(localStorage.getItem(key) ?? '').text)
  })
  await page.getByRole('button', { name: 'Vocabulary' }).click()
  await expect.poll(() => field.inputValue()).toBe('JOOST')
  await page.getByRole('button', { name: 'Remove “tide mill”' }).click()
  await expect.poll(() => words.allTextContents()).toEqual(['Quay', 'Joost'])

  await page.getByRole('combobox', { name: 'Spoken language' }).press('Enter')
  await page.getByRole('option', { name: 'Deutsch' }).waitFor()
  await page.keyboard.type('deu')
  await page.keyboard.press('Enter')
  const chosenLanguages = async () => Object.values(Object(await readVoiceSettings(app)).sttLanguages)
  await expect.poll(chosenLanguages).toEqual(['deu'])

  await field.click()
  await page.keyboard.type(', Sluis')
  await page.getByText('Sluis').waitFor()
  prepareKill(app)()
  const again = await openSettings(await app.restart({ kill: true }), 'Vocabulary')
  await expect.poll(() => again.getByRole('textbox', { name: 'New words' }).inputValue()).toBe('JOOST, Sluis')
})
