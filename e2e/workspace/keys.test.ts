import type { Locator, Page } from 'playwright-core'
import { accountButton } from '../lib/account-menu'
import { openInputMethod } from '../lib/input-method'
import { ACCOUNT, expect, test } from '../lib/test'
import { addNote, type BackendNote, editor, memos, post, readNote, titleField } from '../note/note-page'

const isFocused = (target: Locator) => target.and(target.page().locator(':focus')).waitFor()

async function press(page: Page, ...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key)
}

async function pressUntil(key: string, target: Locator, most = 8): Promise<void> {
  const page = target.page()
  const focused = target.and(page.locator(':focus'))
  const passed: (string | null)[] = []
  for (let count = 0; (await focused.count()) === 0; count += 1) {
    if (count === most) throw new Error(`${key} leads to ${passed.join(' > ')}`)
    await page.keyboard.press(key)
    // Menus move the focus in the next frame.
    await page.waitForTimeout(50)
    passed.push(await page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.tagName ?? null))
  }
}

async function search(page: Page, text: string, result: RegExp): Promise<void> {
  await press(page, 'Control+k')
  await isFocused(page.getByRole('combobox', { name: 'Search' }))
  await page.keyboard.type(text)
  await page.getByRole('option', { name: result }).and(page.locator('[data-highlighted]')).waitFor()
  await press(page, 'Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}

async function addEvent(page: Page, title: string): Promise<Locator> {
  await press(page, 'n')
  await isFocused(page.getByRole('textbox', { name: 'Add a title' }))
  await page.keyboard.type(title)
  await press(page, 'Tab', 'Tab')
  await page.keyboard.type('5:00 AM')
  await press(page, 'Tab', 'Control+Enter')
  const event = page.getByRole('tabpanel').getByRole('button', { name: title })
  await event.waitFor()
  return event
}

test('an input method signs in with full-width letters, and has Enter and Escape to itself', async ({ launch }) => {
  const { page } = await launch({ account: null })
  const inputMethod = await openInputMethod(page)
  await isFocused(page.getByLabel('E-mail address'))
  await inputMethod.compose('ｉｄａ＠')
  await inputMethod.finish('ｉｄａ＠ｍｉｌｌ．ｅｘａｍｐｌｅ')
  await press(page, 'Enter')
  await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
  await inputMethod.compose('００００')
  await inputMethod.finish('００００')

  const field = page.getByRole('combobox', { name: 'Search' })
  await accountButton(page).waitFor()
  await press(page, 'Control+k')
  await isFocused(field)
  await inputMethod.compose('かれんだー')
  for (const key of ['Escape', 'ArrowDown', 'Enter']) await inputMethod.press(key)
  await page.waitForTimeout(500)
  expect(await field.inputValue()).toBe('かれんだー')
  await inputMethod.finish('カレンダー')
  expect(await field.inputValue()).toBe('カレンダー')
  await press(page, 'Escape', 'Escape')
  await field.waitFor({ state: 'detached' })
})

test('keys alone lead from signing in over a new note to an event that is moved and deleted', async ({ launch }) => {
  const { page } = await launch({ account: null })
  await isFocused(page.getByLabel('E-mail address'))
  await page.keyboard.type('ida@reading-room.example\n')
  await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
  await page.keyboard.type('0000')
  await accountButton(page).waitFor()
  await isFocused(page.getByRole('textbox', { name: 'Message' }))

  await press(page, 'F6')
  await isFocused(page.getByRole('link', { name: 'New Chat' }))
  await press(page, 'Shift+Tab', 'ArrowLeft', 'Enter', 'Tab', 'Home')
  const newRow = page.getByRole('button', { name: 'New', exact: true })
  await isFocused(newRow)
  await press(page, 'ArrowDown')
  await isFocused(page.getByRole('link', { name: 'Calendar' }))
  await press(page, 'ArrowUp')
  await isFocused(newRow)
  await press(page, 'Enter')
  await pressUntil('ArrowDown', page.getByRole('menuitem', { name: 'New note' }))
  await press(page, 'Enter')
  await isFocused(editor(page))
  await page.keyboard.type('The miller brings the flour')
  await press(page, 'Control+Enter')
  await isFocused(memos(page))
  await press(page, 'Shift+Tab')
  await isFocused(titleField(page))
  await page.keyboard.type('Baking day')

  await search(page, 'calendar', /^Calendar/)
  await page.getByRole('tabpanel', { name: 'Week' }).waitFor()
  await isFocused(page.getByRole('group', { name: /^\w+ \d{4}$/ }))
  await press(page, '1')
  const event = await addEvent(page, 'Heat the oven')
  const besideIt = await addEvent(page, 'Light the lamps')
  await press(page, 'F6', 'Home')
  await pressUntil('ArrowDown', besideIt)
  await press(page, 'ArrowUp')
  await isFocused(event)
  await press(page, 'Enter')
  await pressUntil('Tab', page.getByRole('button', { name: 'Edit event' }))
  await press(page, 'Enter')
  await pressUntil('Tab', page.getByRole('combobox', { name: 'Start time' }))
  await page.keyboard.type('4:00 AM')
  await press(page, 'Tab', 'Control+Enter')
  await isFocused(event.and(page.getByRole('button', { name: '4:00 AM' })))
  await press(page, 'Enter')
  await pressUntil('Tab', page.getByRole('button', { name: 'Delete event' }))
  await press(page, 'Enter')
  await event.waitFor({ state: 'detached' })
  await isFocused(page.getByRole('tabpanel').getByRole('button'))

  await search(page, 'baking', /^Baking day/)
  await isFocused(memos(page).filter({ hasText: 'The miller brings the flour' }))
})

test('a list is one stop for Tab, and Enter on the open note leads to its text and not into the side panel', async ({
  app,
  backend,
}) => {
  await backend.control({ do: 'state', account: ACCOUNT, seed: { notes: 40 } })
  const { page } = app
  await app.navigate('/boards')
  const rows = page.getByRole('region', { name: 'Notes' }).locator('[data-content-window-id]')
  await rows.nth(3).waitFor()
  await press(page, 'F6')
  await isFocused(rows.first())
  await press(page, 'End')
  await expect.poll(() => rows.and(page.locator(':focus')).textContent()).not.toContain('lock keeper')
  await press(page, 'Home')
  await isFocused(rows.filter({ hasText: 'lock keeper' }))
  await press(page, 'ArrowDown', 'Enter')
  await isFocused(rows.and(page.locator('[aria-current]')))
  await memos(page).getByText('Water comes in by itself').waitFor()
  await press(page, 'Enter')
  await isFocused(memos(page).first())

  await page.getByRole('button', { name: 'Side panel' }).focus()
  await press(page, 'Enter')
  const composer = page.getByRole('textbox', { name: 'Message' })
  await isFocused(composer)
  await press(page, 'Shift+F6', 'Shift+F6', 'ArrowDown', 'Enter')
  await composer.waitFor()
  await isFocused(rows.and(page.locator('[aria-current]')))
  await page.waitForTimeout(500)
  await isFocused(rows.and(page.locator('[aria-current]')))
})

test('when something is removed, its neighbour gets the focus', async ({ app, backend }) => {
  const { page } = app
  const focused = page.locator(':focus')
  const sidebarRow = (name: string) => page.getByRole('navigation', { name: 'Library' }).getByRole('button', { name })
  async function choose(item: string): Promise<void> {
    await press(page, 'Shift+F10')
    await pressUntil('ArrowDown', page.getByRole('menuitem', { name: item }))
    await press(page, 'Enter')
  }

  await sidebarRow('Opening night, running order').first().focus()
  await choose('Remove from favorites')
  await isFocused(sidebarRow('Names for the small hall').first())
  await sidebarRow('to-check').first().focus()
  await choose('Remove tag')
  await isFocused(page.getByRole('button', { name: 'Cancel' }))
  await press(page, 'Tab', 'Enter')
  await isFocused(sidebarRow('travel').first())

  const notes = (await backend.control({ do: 'state', account: ACCOUNT, get: 'notes' })) as Record<string, BackendNote>
  const noteIds = Object.values(notes).flatMap(({ id, title }) => (/^(Chapter 6|Soupe)/.test(title) ? id : []))
  await post(backend, ACCOUNT, '/note/trash', { noteIds, toTrash: true })
  await app.navigate('/boards?deleted=true')
  const rows = page.getByRole('region', { name: 'Trash' }).locator('[data-content-window-id]')
  await rows.nth(2).waitFor()
  await rows.first().focus()
  const next = (await rows.nth(1).textContent()) ?? ''
  await choose('Select')
  await page.getByRole('toolbar').getByRole('button', { name: 'Restore' }).focus()
  await press(page, 'Enter')
  await expect.poll(() => focused.textContent()).toBe(next)
})

test('Space ticks a task of a memo, and Tab leads to the next one', async ({ app, backend }) => {
  const { page } = app
  await addNote(backend, ACCOUNT, 'tasks', ['- [ ] Buy oak\n- [ ] Call the ferry'])
  await app.navigate('/boards/tasks')
  await memos(page).focus()
  await pressUntil('Tab', page.getByRole('checkbox', { name: 'Buy oak' }))
  await press(page, 'Space')
  await isFocused(page.getByRole('checkbox', { name: 'Buy oak', checked: true }))
  await press(page, 'Tab', 'Space')
  await isFocused(page.getByRole('checkbox', { name: 'Call the ferry', checked: true }))
  const read = async () => (await readNote(backend, ACCOUNT, 'tasks'))?.memos.map(({ content }) => content)
  await expect.poll(read).toEqual(['- [x] Buy oak\n- [x] Call the ferry'])

  await memos(page).press('Enter')
  await isFocused(editor(page))
  expect(await editor(page).ariaSnapshot()).toBe(
    [
      '- textbox "Memo text":',
      '  - list:',
      '    - listitem:',
      '      - checkbox "Buy oak" [checked]',
      '      - paragraph: Buy oak',
      '    - listitem:',
      '      - checkbox "Call the ferry" [checked]',
      '      - paragraph: Call the ferry',
    ].join('\n'),
  )
})

test('on a zoomed page, keys lead into a note, out of the panel over it, and back to its place in the list', async ({
  app,
}) => {
  const { page } = app
  await app.navigate('/boards')
  await page.waitForURL(/selected=/)
  await page.setViewportSize({ width: 616, height: 411 })
  const rows = page.locator('[data-content-window-list] a')
  await rows.nth(2).waitFor()
  await press(page, 'F6', 'ArrowDown', 'ArrowDown')
  await isFocused(rows.nth(2))
  await press(page, 'Enter')
  await isFocused(memos(page).first())
  await pressUntil('Tab', page.getByRole('button', { name: 'Ask AI' }), 20)
  await press(page, 'Enter')
  await isFocused(page.getByRole('textbox', { name: 'Message' }))
  await press(page, 'Escape')
  await isFocused(page.getByRole('button', { name: 'Side panel' }))
  // From the title into the text, which keeps Tab until Escape.
  await pressUntil('Tab', editor(page))
  await press(page, 'Escape', 'Alt+ArrowLeft')
  await isFocused(rows.nth(2))

  // Tab leaves the sidebar over its edge, and F6 leads back to the list in it.
  await press(page, 'Shift+Tab')
  await isFocused(page.getByRole('separator', { name: 'Resize sidebar' }))
  await press(page, 'F6', 'F6')
  await isFocused(page.locator('[data-sidebar-body] *'))
})
