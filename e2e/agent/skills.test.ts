import { answered, ask, button, composer, pathOf } from '../chat/chat-page'
import { expect, test } from '../lib/test'

test('a skill is written, turned on and used in a chat, whose request names it', async ({
  app,
  backend,
  expectedFaults,
}) => {
  expectedFaults.push(/500/)
  const { page } = app
  await page.getByRole('tab', { name: 'Ask' }).click()
  await page.getByRole('link', { name: 'Skills' }).click()
  await button(page, 'New skill').click()
  await page.getByRole('menuitem', { name: 'Write it yourself' }).click()
  const editor = page.getByRole('dialog', { name: 'New skill' })
  await editor.getByRole('textbox', { name: 'Name' }).fill('Tide report')
  await editor.getByRole('textbox', { name: 'Instruction' }).fill('Begin with **high water**.')

  // A refused save and a hasty Escape both leave the text where it is.
  await backend.control({ do: 'rule', path: '/agent/skill/create', status: 500 })
  await button(editor, 'Save').click()
  await editor.getByRole('alert').waitFor()
  await button(editor, 'Save').and(page.locator(':focus')).waitFor()
  await page.keyboard.press('Escape')
  await button(page.getByRole('dialog', { name: 'Discard your changes?' }), 'Cancel').click()
  await button(editor, 'Save').click()
  const detail = page.getByRole('region', { name: 'Tide report' })
  await detail.getByText('high water').waitFor()

  const card = page.getByRole('article', { name: 'Travel planner' })
  const toggle = button(card, 'Turn on “Travel planner”')
  await toggle.press('Enter')
  await expect.poll(() => toggle.getAttribute('aria-pressed')).toBe('true')
  await toggle.and(page.locator(':focus')).waitFor()
  await button(card, 'Use “Travel planner” in a chat').click()
  await expect.poll(pathOf(page)).toBe('/ai')
  await button(page, 'Remove Travel planner').waitFor()

  // The picker's choice takes the place of the one before.
  await button(page, 'Add to message').click()
  await page.getByRole('menuitem', { name: 'Skills' }).click()
  await page.getByRole('menuitem', { name: /^Tide report/ }).click()
  await ask(page, 'When is the ebb?')
  await answered(page, 'the skill “Tide report”')
  const [{ id }] = (await backend.control({ do: 'state', account: 'ida', get: 'skills' })) as [{ id: string }]
  const [request] = await backend.calls('/agent/chat/stream')
  expect(request?.body).toMatchObject({ skills: [id] })

  // A question that was begun in the new chat stays there.
  await app.navigate('/ai')
  await composer(page).fill('And the tides?')
  await app.navigate('/ai/skills')
  await button(page, 'New skill').click()
  await page.getByRole('menuitem', { name: 'Create with AI' }).click()
  await expect.poll(() => composer(page).inputValue()).toBe('And the tides?\n\nCreate a skill that ')
  await page.keyboard.type('explains')
  expect(await composer(page).inputValue()).toContain('Create a skill that explains')
})
