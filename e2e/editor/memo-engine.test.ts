/*
 * Edits one note alternately in the rich text and the block editor and checks after each edit what
 * the backend holds. Each step builds on the text saved by the step before, so their order
 * matters. The URLs of all requests are gathered along the way to tell when the block editor's
 * code is fetched.
 */
import { ACCOUNT, expect, test } from '../lib/test'
import { addNote, button, editor, memos, readNote } from '../note/note-page'

const table = (...rows: string[]) => ['| Gate |', '| --- |', ...rows.map((row) => `| ${row} |`)].join('\n')
const TEXT = '## Mill\n\n- [x] **Oil** the ++hinge++ $x^2$'

test('the developer switch chooses the block editor, and both editors keep what the other wrote', async ({
  app,
  backend,
}) => {
  const { page } = app
  const loaded: string[] = []
  // The list only grows, so the check that it names no block editor must come before that editor
  // is chosen.
  page.on('request', (request) => loaded.push(request.url()))

  const expectSaved = (content: string) =>
    expect.poll(() => readNote(backend, ACCOUNT, 'mill'), { timeout: 30_000 }).toMatchObject({ memos: [{ content }] })

  // Typing waits until an editor has the focus, as earlier keys would go elsewhere. The search
  // matches part of a text, so "Last" still finds "Last one two".
  async function appendToLastLine(text: string): Promise<void> {
    await memos(page).getByText('Last').click()
    await editor(page).and(page.locator(':focus')).waitFor()
    await page.keyboard.press('End')
    await page.keyboard.type(text)
  }

  async function chooseEngine(name: string): Promise<void> {
    await page.keyboard.press('Escape')
    await page.evaluate(() => window.__TESSALOOM__.windows.open({ route: '/settings' }))
    const settings = await app.findPage('/settings')
    await settings.getByRole('navigation').getByRole('button', { name: 'Developer options' }).click()
    await button(settings, name).click()
    // The quotes belong to the stored value, so the comparison needs them.
    const engine = name === 'Blocks' ? '"block"' : '"v2"'
    await page.waitForFunction((value) => localStorage.getItem('tessaloom.memo-engine') === value, engine)
    await page.bringToFront()
  }

  await addNote(backend, ACCOUNT, 'mill', [`${TEXT}\n\n${table('South', 'North')}\n\nLast`])
  await app.navigate('/boards/mill')
  await appendToLastLine(' one')
  await expectSaved(`${TEXT}\n\n${table('South', 'North')}\n\nLast one`)
  expect(loaded.filter((url) => url.includes('block-memo-editor'))).toEqual([])

  await chooseEngine('Blocks')
  await appendToLastLine(' two')
  expect(loaded.filter((url) => url.includes('block-memo-editor'))).not.toEqual([])
  await editor(page).getByText('Gate').hover()
  await button(page, 'Column actions').click()
  // South and North change places while the heading Gate stays on top.
  await page.getByRole('menuitem', { name: 'Sort column A to Z' }).click()
  await editor(page).and(page.locator(':focus')).waitFor()
  await expectSaved(`${TEXT}\n\n${table('North', 'South')}\n\nLast one two`)

  await chooseEngine('Rich text')
  await appendToLastLine(' three')
  expect(await page.getByTestId('block-editor').count()).toBe(0)
  await expectSaved(`${TEXT}\n\n${table('North', 'South')}\n\nLast one two three`)
})
