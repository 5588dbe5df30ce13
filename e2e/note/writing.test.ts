import { ACCOUNT, expect, test } from '../lib/test'
import { addNote, button, chooseFromMenu, editor, memos, openNewNote, post, readNote, titleField } from './note-page'

test('a new note is typed, saved, found on the boards and opened again; an untouched one posts nothing', async ({
  app,
  backend,
}) => {
  const { page } = app
  // The second press of a double click reaches nothing behind the menu.
  await button(page, 'New').hover()
  await page.getByRole('menuitem', { name: 'New note' }).dblclick()
  await editor(page).and(page.locator(':focus')).waitFor()
  await titleField(page).click()
  await button(page, 'Notes').click()
  await page.waitForURL(({ pathname }) => pathname === '/boards')
  expect(await backend.calls('/note/add')).toEqual([])

  const noteId = await openNewNote(page)
  await page.keyboard.type('Oil the sluice')
  await page.waitForURL(({ search }) => search === '')
  await page.keyboard.type(' gate #repairs')
  await page.keyboard.press('ControlOrMeta+Enter')
  // Who writes on has the words where the caret was.
  await page.keyboard.type('by My')
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Escape')
  await page.keyboard.type('a')
  await button(page, 'Add memo').click()
  await editor(page).pressSequentially('Then paint it')
  await button(memos(page).last(), 'Memo color').click()
  await page.getByRole('radio', { name: 'Blue' }).click()
  await titleField(page).fill('Spring jobs')
  // Leaving at once loses nothing.
  await button(page, 'Notes').click()
  await page.waitForURL(({ pathname }) => pathname === '/boards')
  await expect
    .poll(() => readNote(backend, ACCOUNT, noteId))
    .toMatchObject({
      title: 'Spring jobs',
      memos: [
        { content: 'Oil the sluice gate #repairs by May', tags: ['repairs'] },
        { content: 'Then paint it', color: 'woad' },
      ],
    })

  await page.locator(`[data-content-window-id="${noteId}"]`).getByText('Spring jobs').click()
  await memos(page).getByText('Then paint it').waitFor()
  expect(await titleField(page).inputValue()).toBe('Spring jobs')
})

test('memos are edited, followed from other devices, completed and deleted', async ({ app, backend }) => {
  const { page } = app
  const texts = async () => (await readNote(backend, ACCOUNT, 'n'))?.memos.map(({ content }) => content)
  await addNote(backend, ACCOUNT, 'n', ['First.', 'um the wheel turns', 'Third.'])
  await app.navigate('/boards/n')

  await memos(page).first().press('Enter')
  await editor(page).waitFor()
  await page.keyboard.type(' Edited.')
  await page.keyboard.press('Escape')
  await editor(page).waitFor({ state: 'detached' })
  await post(backend, ACCOUNT, '/note/memo/edit', { memoId: 'n-2', content: 'From the phone.', source: 'phone' })
  const changed = memos(page).getByText('From the phone.')
  await changed.waitFor()

  // A click opens a memo also while its text is selected.
  await page.keyboard.press('Control+a')
  await changed.click()
  await editor(page).and(page.locator(':focus')).waitFor()
  await page.keyboard.press('Escape')
  await editor(page).waitFor({ state: 'detached' })

  await post(backend, ACCOUNT, '/note/memo/edit', { memoId: 'n-2', content: '- [ ] a\n- [ ] b', source: 'phone' })
  // Until its memo is edited, the box itself is disabled.
  await memos(page).locator('li').last().locator('label').click({ force: true })
  await expect.poll(texts).toContain('- [ ] a\n- [x] b')
  expect(await editor(page).count()).toBe(0)

  await backend.control({ do: 'rule', path: '/note/memo/complete', code: 11801 })
  await chooseFromMenu(button(memos(page).nth(1), 'Memo options'), 'Complete with AI')
  await page.getByText('cannot be completed yet').first().waitFor()
  await chooseFromMenu(button(memos(page).nth(1), 'Memo options'), 'Complete with AI')
  await memos(page).getByText('The wheel turns.', { exact: true }).waitFor()

  await chooseFromMenu(button(memos(page).last(), 'Memo options'), 'Delete memo')
  await button(page.getByRole('dialog', { name: 'Delete this memo?' }), 'Delete memo').click()
  await expect.poll(() => memos(page).count()).toBe(2)
  expect(await texts()).toEqual(['First. Edited.', 'The wheel turns.'])

  await chooseFromMenu(button(page, 'Note options'), 'Move to trash')
  await button(page, 'Move to trash').click()
  await page.waitForURL(({ pathname }) => pathname === '/boards')
  await app.navigate('/boards/n')
  await page.waitForURL(/deleted=/)
  await memos(page).first().click()
  expect([await editor(page).count(), await titleField(page).count()]).toEqual([0, 0])
})

test('a long note renders the memos in view and keeps the one being edited', async ({ app, backend }) => {
  const { page } = app
  await addNote(
    backend,
    ACCOUNT,
    'n',
    Array.from({ length: 60 }, (_, index) => `Memo ${index}.`),
  )
  await app.navigate('/boards/n')
  await memos(page).first().click()
  await editor(page).waitFor()
  await page.mouse.wheel(0, 4000)
  await expect.poll(() => page.getByText('Memo 1.').count()).toBe(0)
  expect(await memos(page).count()).toBeLessThan(30)

  await page.keyboard.type(' Still here.')
  await expect.poll(async () => (await readNote(backend, ACCOUNT, 'n'))?.memos[0]?.content).toBe('Memo 0. Still here.')
})

test('a search leads to the words in a long note, also when it is open already', async ({ app, backend }) => {
  const { page } = app
  const texts = Array.from({ length: 60 }, (_, index) => `Memo ${index}.\n\n${'The tide comes in. '.repeat(index * 5)}`)
  texts[40] += '\n\nThe **old** café\n\nThe end.'
  await addNote(backend, ACCOUNT, 'n', texts)
  async function search(text: string, found: string, keys = 'Control+k'): Promise<void> {
    await page.keyboard.press(keys)
    await page.keyboard.type(text)
    await page.getByRole('option', { name: 'Note n' }).waitFor()
    await page.keyboard.press('Enter')
    await expect.poll(() => page.evaluate(() => `${[...(CSS.highlights.get('sought-words') ?? [])]}`)).toBe(found)
    const isInView = async () => {
      const { y = 0 } = (await memos(page).getByText(found).boundingBox()) ?? {}
      return y > 50 && y < 600
    }
    await expect.poll(isInView).toBe(true)
  }
  await search('old CAFE', 'old café')
  await search('Memo 12.', 'Memo 12')
  await search('old cafe', 'old café')

  // Who is writing there goes on behind the words.
  await page.keyboard.press('Enter')
  await editor(page).waitFor()
  await search('old cafe', 'old café', 'Control+f')
  await page.keyboard.type(' bar')
  await expect.poll(async () => (await readNote(backend, ACCOUNT, 'n'))?.memos[40]?.content).toContain('café bar\n')
})
