import type { Locator, Page } from 'playwright-core'

export const sidebarOf = (page: Page) => page.locator('#workspace-navigation')
export const toggleOf = (page: Page) => page.getByRole('button', { name: 'Show or hide sidebar' })

export async function widthOf(element: Locator): Promise<number> {
  return element.evaluate((node) => node.getBoundingClientRect().width)
}

/** Presses a column's edge and moves it. The caller releases the button. */
export async function holdEdge(edge: Locator, distance: number): Promise<void> {
  await edge.hover()
  const box = await edge.boundingBox()
  if (box === null) throw new Error('The edge is not on screen')
  const { mouse } = edge.page()
  await mouse.down()
  await mouse.move(box.x + box.width / 2 + distance, box.y + box.height / 2, { steps: 4 })
}

export async function dragEdge(edge: Locator, distance: number): Promise<void> {
  await holdEdge(edge, distance)
  await edge.page().mouse.up()
}
