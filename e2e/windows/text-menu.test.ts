import { expect, test } from '../lib/test'
import { editor, openNewNote, titleField } from '../note/note-page'

test('a right click on a text offers to cut, copy and paste, in the language of the application', async ({ app }) => {
  const { page } = app
  let shown = 0
  async function choose(item: string): Promise<void> {
    const { number, details } = await app.nextCall('Menu.popup', shown)
    shown = number
    await app.control({ command: 'click', target: (details as { target: string }).target, item })
  }
  await openNewNote(page)
  await editor(page).click()
  await page.keyboard.type('Tide mill')
  await editor(page).click({ button: 'right' })
  await choose('Select All')
  await editor(page).click({ button: 'right', position: { x: 20, y: 12 } })
  await choose('Cut')
  await expect.poll(() => editor(page).innerText()).toBe('\n')
  await titleField(page).click({ button: 'right' })
  await choose('Paste')
  await expect.poll(() => titleField(page).inputValue()).toBe('Tide mill')

  await page.evaluate(() => window.__TESSALOOM__.locale.set('es'))
  const title = page.getByRole('textbox', { name: 'Título' })
  await title.click({ button: 'right' })
  await choose('Seleccionar todo')
  await title.click({ button: 'right' })
  await choose('Cortar')
  await expect.poll(() => title.inputValue()).toBe('')
})
