import type { Page } from 'playwright-core'
import { type LaunchedApp, navigate } from '../lib/test'

export const LEAVING_ROUTE = '/kit/leaving'

/** Shows the kit's page of unsaved work in a window. */
export async function openLeavingPage(page: Page): Promise<Page> {
  await navigate(page, LEAVING_ROUTE)
  await page.getByRole('heading', { name: 'Leaving' }).waitFor()
  return page
}

export async function typeTextThatFailsToSave(page: Page, text: string): Promise<void> {
  await page.getByLabel('Saved on leaving').fill(text)
  await page.getByLabel('Saving fails').check()
}

export async function answerPrompt(page: Page, button: string): Promise<void> {
  await page.getByRole('alertdialog').getByRole('button', { name: button }).click()
}

export async function clickTray(app: LaunchedApp, item: string): Promise<void> {
  await app.nextCall('Tray.setContextMenu')
  await app.control({ command: 'click', target: 'Tray:1', item })
}
