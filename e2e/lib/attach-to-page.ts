import type { Page } from 'playwright-core'

/** Reaches the page through the browser's own session, since Playwright gives up on a page that has crashed. */
export async function attachToPage(page: Page): Promise<{ crash(): Promise<unknown>; url(): Promise<string> }> {
  const { targetInfo } = await (await page.context().newCDPSession(page)).send('Target.getTargetInfo')
  const { targetId } = targetInfo
  const browser = await page.context().browser()?.newBrowserCDPSession()
  if (browser === undefined) throw new Error('The page has no browser')
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: false })
  return {
    crash: () => browser.send('Target.sendMessageToTarget', { sessionId, message: '{"id":1,"method":"Page.crash"}' }),
    url: async () => (await browser.send('Target.getTargetInfo', { targetId })).targetInfo.url,
  }
}
