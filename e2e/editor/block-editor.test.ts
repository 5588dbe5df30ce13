import type { Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { type KitBrowser, startKitBrowser } from '../lib/kit-browser'

/** A grey picture of 120 by 80 pixels. */
const PICTURE = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg" width="120" height="80"><path fill="#7a8699" d="M0 0h120v80H0Z"/></svg>')}`

let kit: KitBrowser
let page: Page
let faults: string[]

beforeAll(async () => {
  kit = await startKitBrowser()
  page = kit.page
  page.setDefaultTimeout(15_000)
  page.on('pageerror', (error) => faults.push(error.message))
}, 180_000)
beforeEach(async () => {
  faults = []
  await page.setViewportSize({ width: 1280, height: 900 })
  await kit.open({ reducedMotion: 'reduce' })
  await button('Load the block editor').click()
  await editor().evaluate((element) => element.scrollIntoView({ block: 'center' }))
})
afterEach(() => expect(faults).toEqual([]))
afterAll(() => kit?.close())

const editorIn = (name: string) =>
  page.locator('section', { has: page.getByRole('heading', { name, exact: true }) }).getByRole('textbox')
const editor = () => editorIn('Block editor')
const extended = () => editorIn('Block editor beyond markdown')
const source = () => page.getByRole('textbox', { name: 'Block editor markdown' })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const item = (name: string) => page.getByRole('menuitem', { name, exact: true })
const cell = (scope: Locator, text: string) => scope.locator('td, th').filter({ hasText: text }).first()
const bottomToolbar = () => page.getByRole('toolbar', { name: 'Editing tools' })
const expectSaved = (markdown: string) => expect.poll(() => source().inputValue()).toBe(markdown)
const expectColumn = (scope: Locator, index: number, texts: string[]) =>
  expect.poll(() => scope.locator(`td:nth-child(${index + 1})`).allTextContents()).toEqual(texts)

async function centre(locator: Locator): Promise<[number, number]> {
  const box = await locator.boundingBox()
  if (box === null) throw new Error('The element is not on screen')
  return [box.x + box.width / 2, box.y + box.height / 2]
}

async function chooseForLine(target: Locator, handle: string, action: string): Promise<void> {
  await target.hover()
  await button(handle).click()
  await item(action).click()
}

async function selectLine(scope: Locator, text: string): Promise<void> {
  await scope.getByText(text).click({ clickCount: 3 })
}

async function paste(scope: Locator, markdown: string): Promise<void> {
  await scope.evaluate((element, text) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', text)
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }, markdown)
}

test('text is formatted, linked, converted and restored, and the menus insert', async () => {
  await source().fill('Tide mill\n\n- one\n  - two')
  await selectLine(editor(), 'Tide mill')
  expect(await button('Increase indent').count()).toBe(0)
  await button('Bold').click()
  await button('Link').click()
  await page.getByRole('textbox', { name: 'Link address' }).fill('example.com')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Shift+Home')
  await button('Turn into, Text').click()
  await item('Heading 2').click()
  await expect.poll(() => source().inputValue()).toMatch(/^## .*\*\*.*https:\/\/example\.com/)
  for (let step = 0; step < 3; step += 1) await page.keyboard.press('Control+z')
  await expectSaved('Tide mill\n\n- one\n  - two')

  await editor().getByText('two').click()
  await page.keyboard.press('End')
  await page.keyboard.press('Shift+Home')
  await button('Turn into, Bulleted list').click()
  await item('Quote').click()
  await expectSaved('Tide mill\n\n> one\n>\n> two')

  await page.keyboard.type(' :tada')
  await page.getByRole('option', { name: ':tada:' }).click()
  await page.keyboard.press('Enter')
  await page.keyboard.type('/todo')
  await page.getByRole('option', { name: 'Todo list' }).waitFor()
  await page.keyboard.press('Enter')
  await page.keyboard.type('oil')
  await page.keyboard.type(' /emoji')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await page.keyboard.type('grinni')
  await page.getByRole('option', { name: ':grinning:' }).waitFor()
  await page.keyboard.press('Enter')
  await expect.poll(() => source().inputValue()).toMatch(/two 🎉.*\n>\n> - \[ \] oil 😀/)
})

test('pasting over a line in a cell keeps the table, and joining a line to code keeps its formula', async () => {
  await source().fill('| Gate |\n| --- |\n| North |\n\n```\ncode\n```\n\nArea $x^2$')
  await selectLine(editor(), 'North')
  await paste(editor(), '# South\n\n- East\n\n$$\ny\n$$\n\n![a](data:image/png;base64,AA)')
  await editor()
    .getByText('Area')
    .click({ position: { x: 1, y: 10 } })
  await editor().locator('.table-selection-frame').waitFor({ state: 'detached' })
  await page.keyboard.press('Backspace')
  await expectSaved(
    '| Gate |\n| --- |\n| South<br>East<br>$y$<br>![a](data:image/png;base64,AA) |\n\n```\ncodeArea $x^2$\n```',
  )
})

test('each of two editors moves, sorts, duplicates, clears and extends its own table', async () => {
  for (const scope of [editor(), extended()]) {
    await cell(scope, 'North').hover()
    await button('Row actions').hover()
    await page.mouse.down()
    await page.mouse.move(...(await centre(cell(scope, 'East'))), { steps: 6 })
    await expect.poll(() => scope.locator('[data-drop-edge="bottom"]').count()).toBe(4)
    await page.mouse.up()
    await expectColumn(scope, 0, ['South', 'East', 'North'])

    await chooseForLine(cell(scope, 'Built'), 'Column actions', 'Sort column A to Z')
    await expectColumn(scope, 1, ['1864', '1871', '1902'])
    await chooseForLine(cell(scope, 'South'), 'Row actions', 'Duplicate row')
    await chooseForLine(cell(scope, 'East'), 'Row actions', 'Clear row')
    await expectColumn(scope, 0, ['South', 'South', '', 'North'])

    await cell(scope, 'North').hover()
    const [x, y] = await centre(button('Add or remove rows'))
    await page.mouse.move(x, y)
    await page.mouse.down()
    await page.mouse.move(x, y + 80, { steps: 4 })
    await expectColumn(scope, 0, ['South', 'South', '', 'North', '', ''])
    await page.mouse.move(x, y - 120, { steps: 4 })
    await page.mouse.up()
    await expectColumn(scope, 0, ['South', 'South', '', 'North'])
  }
  expect(await source().inputValue()).toContain('| South | 1864 | Bram | rusted |\n|  |  |  |  |\n| North | 1902 |')
})

test('merged cells, header columns, and the place and caption of an image exist only beyond markdown', async () => {
  async function openCellMenu(scope: Locator): Promise<void> {
    await cell(scope, 'North').click()
    await cell(scope, '1902').click({ modifiers: ['Shift'] })
    await button('Cell actions').click()
    await item('Clear contents').waitFor()
  }
  await cell(editor(), 'North').click()
  await cell(editor(), 'South').click({ modifiers: ['Shift'] })
  await button('Cell actions').click()
  await item('Clear column').waitFor()
  await page.keyboard.press('Escape')

  await openCellMenu(editor())
  expect(await item('Merge cells').count()).toBe(0)
  await page.keyboard.press('Escape')

  await openCellMenu(extended())
  await item('Merge cells').click()
  await extended().locator('td[colspan="2"][rowspan="2"]').waitFor()
  await button('Cell actions').click()
  await item('Split cell').click()
  await chooseForLine(cell(extended(), 'Gate'), 'Column actions', 'Header column')
  await expect.poll(() => extended().locator('th').count()).toBe(7)

  const figure = extended().locator('figure')
  await extended().getByText('Record the hinge').click()
  await paste(extended(), `![Gate](${PICTURE})`)
  await figure.locator('img').click()
  await button('Caption').click()
  await page.keyboard.type('Built in 1871')
  await page.keyboard.press('Enter')
  await button('Center').click()
  const [left, right] = await figure.evaluate((element) => {
    const room = element.parentElement?.getBoundingClientRect() ?? new DOMRect()
    const { left: start, right: end } = element.getBoundingClientRect()
    return [start - room.left, room.right - end]
  })
  expect(left).toBeGreaterThan(20)
  expect(left).toBeCloseTo(right ?? 0, 0)

  await page.setViewportSize({ width: 479, height: 600 })
  await bottomToolbar().getByRole('button', { name: 'Image', exact: true }).click()
  await bottomToolbar().getByRole('button', { name: 'Align right' }).click()
  await expect.poll(() => figure.getAttribute('data-align')).toBe('right')
  expect(await figure.getByRole('textbox', { name: 'Caption' }).inputValue()).toBe('Built in 1871')
  await bottomToolbar().getByRole('button', { name: 'Caption' }).click()
  await figure.getByRole('textbox').waitFor({ state: 'detached' })
})

test('in a narrow window the bottom toolbar moves and links, and keeps the caret above itself', async () => {
  const toolbar = bottomToolbar()
  const long = 'word '.repeat(300).trim()
  await page.setViewportSize({ width: 479, height: 600 })
  await source().fill(`First\n\n${long}\n\nLast`)
  await editor().getByText('First').click()
  await button('Move block down').click()
  await expectSaved(`${long}\n\nFirst\n\nLast`)
  await expect
    .poll(async () => {
      const [line, bar] = [await editor().getByText('First').boundingBox(), await toolbar.boundingBox()]
      return line && bar && line.y >= 0 && line.y + line.height <= bar.y + 3
    })
    .toBe(true)

  await toolbar.getByRole('button', { name: 'More actions' }).click()
  await item('Duplicate').click()
  await expectSaved(`${long}\n\nFirst\n\nFirst\n\nLast`)

  await selectLine(editor(), 'Last')
  await toolbar.getByRole('button', { name: 'Link', exact: true }).click()
  await page.keyboard.type('example.com')
  await page.keyboard.press('Enter')
  await expectSaved(`${long}\n\nFirst\n\nFirst\n\n[Last](https://example.com)`)
  await toolbar.getByRole('button', { name: 'Bold' }).waitFor()
  await page.setViewportSize({ width: 480, height: 600 })
  await toolbar.waitFor({ state: 'detached' })
})
