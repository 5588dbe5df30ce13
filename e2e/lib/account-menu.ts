import type { Locator, Page } from 'playwright-core'

/** The button in the sidebar's footer. It is there once a user is signed in, and is named after that user. */
export function accountButton(page: Page): Locator {
  return page.locator('[data-account-menu]:visible')
}

export async function chooseFromAccountMenu(page: Page, item: 'Settings' | 'Sign out'): Promise<void> {
  await accountButton(page).click()
  await page.getByRole('menuitem', { name: item }).click()
}

/** A sign-in that leads to a new chat shows the chats beside it. Tests go on in the library, like other starts. */
export async function openLibrary(page: Page): Promise<void> {
  if (new URL(page.url()).pathname === '/ai') await page.getByRole('tab', { name: 'Library' }).click()
}

/** Signs in from the sign-in screen with an e-mail code. */
export async function signInByCode(page: Page, address: string): Promise<void> {
  await page.getByLabel('E-mail address').fill(address)
  await page.getByRole('button', { name: 'Send code' }).click()
  await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
  await page.keyboard.type('0000')
  await accountButton(page).waitFor()
  await openLibrary(page)
}
