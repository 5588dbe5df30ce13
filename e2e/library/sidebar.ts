import type { Locator, Page } from 'playwright-core'

export const library = (page: Page) => page.getByRole('navigation', { name: 'Library' })
export const section = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
export const row = (scope: Page | Locator, name: string) => scope.getByRole('button', { name, exact: true })
export const menuItem = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true })

/** The names of a section's rows, from top to bottom. */
export const rowNames = (page: Page, name: string) => section(page, name).locator('button [title]').allTextContents()

export async function chooseForRow(scope: Locator, name: string, item: string): Promise<void> {
  await row(scope, `Options for “${name}”`).click()
  await menuItem(scope.page(), item).click()
}

/** Presses `source` and moves the pointer onto `target` without releasing it. */
export async function dragOver(source: Locator, target: Locator): Promise<void> {
  const { mouse } = source.page()
  // Near its edges the sidebar scrolls by itself during a drag.
  for (const end of [source, target]) await end.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  await source.hover({ position: { x: 40, y: 12 } })
  await mouse.down()
  const start = await source.boundingBox()
  if (start === null) throw new Error('The source is not visible')
  await mouse.move(start.x + 60, start.y + 14, { steps: 3 })
  const end = await target.boundingBox()
  if (end === null) throw new Error('The target is not visible')
  await mouse.move(end.x + 60, end.y + end.height / 2 - 4, { steps: 6 })
}
