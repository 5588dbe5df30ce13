import type { Locator, Page } from 'playwright-core'

export interface Point {
  readonly x: number
  readonly y: number
}

/** The places and gestures of the calendar page. */
export function calendarOf(page: Page) {
  const grid = page.getByRole('tabpanel')
  const column = (day: string) => grid.locator(`[data-day="${day}"]`)

  async function boxOf(locator: Locator) {
    const box = await locator.boundingBox()
    if (box === null) throw new Error('The element is not shown')
    return box
  }

  /** Where an hour of the day is, such as 14.5 for half past two. */
  async function slot(day: string, hour: number): Promise<Point> {
    const { x, y, width, height } = await boxOf(column(day))
    return { x: x + width / 2, y: y + (height * hour) / 24 }
  }

  async function drag(from: Point, to: Point): Promise<void> {
    await page.mouse.move(from.x, from.y)
    await page.mouse.down()
    await page.mouse.move(to.x, to.y, { steps: 4 })
    await page.mouse.up()
  }

  return {
    grid,
    column,
    slot,
    drag,
    editor: page.getByRole('dialog', { name: /^(New event|New todo|Edit event)$/ }),
    toast: (text: string | RegExp) => page.getByTestId('calendar-toast-item').filter({ hasText: text }).first(),

    async center(locator: Locator): Promise<Point> {
      const { x, y, width, height } = await boxOf(locator)
      return { x: x + width / 2, y: y + height / 2 }
    },

    async press(day: string, hour: number): Promise<void> {
      const { x, y } = await slot(day, hour)
      await page.mouse.click(x, y)
    },

    /** The accessible names of the events on the grid, each after the day of its column when it has one. */
    events: () =>
      grid.locator('[data-event-id]').evaluateAll((elements) =>
        elements.map((element) => {
          const day = element.closest('[data-day]')?.getAttribute('data-day') ?? ''
          return `${day} ${element.getAttribute('aria-label')}`.replace(/\s+/g, ' ').trim()
        }),
      ),
  }
}
