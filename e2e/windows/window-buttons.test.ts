import type { Page } from 'playwright-core'
import { expect, test } from '../lib/test'
import { openSettings } from '../settings/voice-user'

/** What Windows tells a page about the buttons that it draws over it. */
const BUTTONS = { width: 138, height: 48 }

/** Makes the page behave as below such buttons, and returns what a user could not click for them. */
async function findCovered(page: Page): Promise<string[]> {
  const { width, height } = BUTTONS
  await page.addStyleTag({
    content: `:root { --window-buttons-width: ${width}px; --window-buttons-height: ${height}px }`,
  })
  return page.evaluate((buttons) => {
    const controls = [...document.querySelectorAll('button, a, input, [role="button"]')]
    const covered = controls.filter((control) => {
      const { left, right, top, bottom } = control.getBoundingClientRect()
      const isInCorner = right > innerWidth - buttons.width && left < innerWidth && top < buttons.height && bottom > 0
      return isInCorner && control.checkVisibility({ visibilityProperty: true }) && control.closest('[inert]') === null
    })
    return covered.map((control) => control.ariaLabel ?? control.textContent ?? '')
  }, BUTTONS)
}

test('nothing that can be clicked lies under the buttons that Windows draws over a page', async ({ launch }) => {
  const app = await launch({ account: 'demo-corner' })
  const { page } = app
  for (const [route, control] of [
    ['/calendar', 'New event'],
    ['/voice-keyboard', 'Voice keyboard settings'],
    ['/boards', 'Note options'],
  ] as const) {
    await app.navigate(route)
    await page.getByRole('button', { name: control }).waitFor()
    expect(await findCovered(page), route).toEqual([])
  }
  // By key: the settings' button is at the same place, where a click would make a double click.
  await page.getByRole('button', { name: 'Side panel' }).press('Enter')
  await page.getByRole('complementary').getByRole('button', { name: 'Close' }).waitFor()
  expect(await findCovered(page), 'with a side panel').toEqual([])
  expect(await findCovered(await openSettings(app)), 'in the settings').toEqual([])
})
