/*
 * Opens a note that holds links, an image and a formula, follows a link and then types at the end
 * of the last line. The saved memo must still contain the original Markdown unchanged, directly
 * followed by the addition.
 */
import { ACCOUNT, expect, test } from '../lib/test'
import { addNote, editor, memos, readNote } from '../note/note-page'

const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
const FROM_PHONE = `[Mill](https://example.com/mill) [![badge](${PIXEL})](https://example.com/ci) $x^2$\n\nLast`

test('on the note page links open outside, formulas and emoji load, and an edit keeps the rest', async ({
  app,
  backend,
}) => {
  const { page } = app
  await addNote(backend, ACCOUNT, 'mill', [FROM_PHONE])
  await app.navigate('/boards/mill')
  await memos(page).locator('.katex').waitFor()
  await memos(page).getByRole('link', { name: 'badge' }).waitFor()
  // The link must reach the system through the shell call instead of navigating the page.
  await memos(page).getByRole('link', { name: 'Mill' }).click()
  expect((await app.nextCall('shell.openExternal')).details).toBe('https://example.com/mill')

  await memos(page).getByText('Last').click()
  await editor(page).and(page.locator(':focus')).waitFor()
  await page.keyboard.press('End')
  // The unfinished code opens a list of suggestions, and the chosen option replaces it with the
  // emoji.
  await page.keyboard.type(' :tada')
  await page.getByRole('option', { name: ':tada:' }).click()
  await expect
    .poll(() => readNote(backend, ACCOUNT, 'mill'), { timeout: 30_000 })
    .toMatchObject({ memos: [{ content: expect.stringContaining(`${FROM_PHONE} 🎉`) }] })
})
