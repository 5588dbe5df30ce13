import type { Locator, Page } from 'playwright-core'
import { createDeferred } from '#shared/async/deferred'

export const composer = (scope: Page | Locator) => scope.getByRole('textbox', { name: 'Message', exact: true })
export const messages = (page: Page) => page.getByRole('log', { name: 'Messages' })
export const questions = (page: Page) => messages(page).locator('[data-from="user"]')
export const replies = (page: Page) => messages(page).locator('[data-from="assistant"]')
export const button = (scope: Page | Locator, name: string) => scope.getByRole('button', { name, exact: true })
export const scroller = (page: Page) => page.locator('[data-slot="message-scroller-viewport"]')
export const pathOf = (page: Page) => () => new URL(page.url()).pathname

export async function ask(page: Page, text: string): Promise<void> {
  await composer(page).fill(text)
  await composer(page).press('Enter')
}

/** Waits until the last reply has ended and holds the text. */
export async function answered(page: Page, text: string): Promise<void> {
  await replies(page).last().and(page.locator(':not([aria-busy])')).getByText(text).first().waitFor()
}

/** Waits for what the workspace loads last: before that, no answer is announced. */
export const noticesLoaded = (page: Page) =>
  page.locator('[data-slot="agent-session-alert-viewport"]').waitFor({ state: 'attached' })

/** Keeps the next question from reaching the backend until the result is called. Its answer may raise a notice. */
export async function holdQuestion(page: Page): Promise<() => void> {
  await noticesLoaded(page)
  const held = createDeferred<void>()
  await page.route('**/agent/chat/stream', (route) => held.promise.then(() => route.continue()))
  return () => held.resolve()
}
