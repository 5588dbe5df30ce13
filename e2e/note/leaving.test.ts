import type { Page } from 'playwright-core'
import { accountButton, chooseFromAccountMenu } from '../lib/account-menu'
import { ACCOUNT, expect, navigate, test } from '../lib/test'
import { addNote, button, editor, memos, openNewNote, readNote, titleField } from './note-page'

const keptPrompt = (page: Page) => page.getByRole('alertdialog', { name: 'Your text is kept on this device' })
const keepAndLeave = (page: Page) => button(keptPrompt(page), 'Keep and leave').click()

async function signIn(page: Page, account: string): Promise<void> {
  await page.getByLabel('E-mail address').fill(account)
  await button(page, 'Send code').click()
  await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
  await page.keyboard.type('0000')
  await accountButton(page).waitFor()
}

test('a note left while the backend is away is sent later, with its memos in order', async ({ app, backend }) => {
  const { page } = app
  const words = ['One', 'Two', 'Three', 'Four', 'Five']
  const noteId = await openNewNote(page)
  await backend.stop()
  for (const word of words) {
    await editor(page).pressSequentially(word)
    await button(page, 'Add memo').click()
  }
  await titleField(page).fill('On the ferry')
  await button(page, 'Notes').click()
  await keepAndLeave(page)
  await page.waitForURL(({ pathname }) => pathname === '/boards')

  await backend.start()
  await expect
    .poll(() => readNote(backend, ACCOUNT, noteId), { timeout: 40_000 })
    .toMatchObject({ title: 'On the ferry', memos: words.map((content) => ({ content })) })
  await page.locator(`[data-content-window-id="${noteId}"]`).getByText('On the ferry').waitFor()
})

test('text kept at sign-out waits for its own account', async ({ launch, backend }) => {
  const [owner, other] = ['ida@mill.example', 'bob@mill.example']
  const app = await launch({ account: owner })
  const { page } = app
  const noteId = await openNewNote(page)
  await backend.stop()
  await page.keyboard.type('Only mine')
  await chooseFromAccountMenu(page, 'Sign out')
  await keepAndLeave(page)
  await page.getByLabel('E-mail address').waitFor()
  await backend.start()

  await signIn(page, other)
  expect(await openNewNote(page)).not.toBe(noteId)
  await app.navigate(`/boards/${noteId}`)
  await page.getByText('This note is not here').waitFor()
  expect(await page.getByText('Unsaved text').count()).toBe(0)
  await chooseFromAccountMenu(page, 'Sign out')

  await signIn(page, owner)
  await expect
    .poll(() => readNote(backend, owner, noteId), { timeout: 30_000 })
    .toMatchObject({ memos: [{ content: 'Only mine' }] })
  expect(await readNote(backend, other, noteId)).toBeFalsy()
})

test('one memo written in two windows keeps both texts', async ({ app, backend }) => {
  await addNote(backend, ACCOUNT, 'n', ['Begun'])
  await app.page.evaluate(() => window.__TESSALOOM__.windows.open({ route: '/published?second' }))
  const second = await app.findPage(/second/)
  async function write(page: Page, text: string): Promise<void> {
    await memos(page).press('Enter')
    await editor(page).waitFor()
    await page.keyboard.type(text)
  }
  for (const page of [app.page, second]) {
    await accountButton(page).waitFor()
    await navigate(page, '/boards/n')
    await memos(page).waitFor()
  }
  await write(app.page, ' once')
  await app.page.keyboard.press('Escape')
  await memos(second).getByText('Begun once').waitFor()

  await backend.stop()
  await write(app.page, ' left')
  await app.page.getByText('Not saved yet').waitFor()
  await app.page.keyboard.press('Escape')
  await write(second, ' right')
  await second.getByRole('figure').getByText('left').waitFor()
  await backend.start()
  await button(second.getByRole('figure').filter({ hasText: 'right' }), 'Use this version').click()
  await expect
    .poll(() => readNote(backend, ACCOUNT, 'n'), { timeout: 30_000 })
    .toMatchObject({ memos: [{ content: 'Begun once right' }] })
  await memos(app.page).getByText('Begun once right').first().waitFor()
})
