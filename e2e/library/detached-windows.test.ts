import { noteNamed, setViewMode } from '../boards/boards-page'
import { chooseFromAccountMenu } from '../lib/account-menu'
import { expect, test } from '../lib/test'
import { titleField } from '../note/note-page'
import { row } from './sidebar'

test('a double click moves a note into its own window, which guards its text and ends with the session', async ({ app, backend }) => {
  const { page } = app
  await setViewMode(page, 'masonry')
  await app.navigate('/boards')
  const card = noteNamed(page, 'Opening night, running order')
  await card.hover()
  const presses = await page.evaluateHandle(() => {
    const seen: string[] = []
    for (const name of ['pointerdown', 'mousedown', 'pointerup', 'click', 'dblclick']) {
      document.addEventListener(name, () => seen.push(name), true)
    }
    return seen
  })
  await card.dblclick()

  const detached = await app.findPage('/content-window')
  await page.getByText('Open in another window').waitFor()
  expect(await presses.jsonValue()).toEqual(['pointerdown', 'mousedown', 'pointerup', 'click'])
  expect(await titleField(page).count()).toBe(0)

  await row(page, 'Notes').click()
  await titleField(detached).fill('First night')
  await expect.poll(() => detached.title()).toBe('First night')
  await noteNamed(page, 'First night').waitFor()

  await backend.stop()
  await titleField(detached).fill('Second night')
  await detached.evaluate(() => {
    const { windows, contentWindows } = window.__TESSALOOM__
    void windows.close(contentWindows.initial.windowId)
  })
  await row(detached.getByRole('alertdialog'), 'Stay').click()
  await backend.start()

  await chooseFromAccountMenu(page, 'Sign out')
  await page.getByLabel('E-mail address').waitFor()
  await expect.poll(() => detached.isClosed()).toBe(true)
})
