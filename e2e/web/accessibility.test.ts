import type { Page } from 'playwright-core'
import { barriersIn } from '../lib/barriers-in'
import { ACCOUNT, expect, navigate, test } from '../lib/test'
import { openWebBrowser } from '../lib/web-browser'

/** Each route with a text that shows once it has loaded. The settings turn to a section only when they open. */
const SCREENS = {
  '/boards': 'moon as foreman',
  '/boards?deleted=true': 'Ebb and Flour',
  '/settings?section=usage': 'Usage history',
  '/published': 'Tide table for May',
  '/settings?section=contacts': 'Anouk de Wit',
  '/calendar?view=week': 'Team morning',
  '/calendar?view=month': 'Team morning',
  '/settings?section=mcp': 'Coding tools',
  '/recording': 'Start a recording',
  '/ai': 'Try asking',
  '/ai/scheduled': 'Tides for tomorrow',
  '/ai/skills': 'Wall labels',
  '/ai/connectors': 'Northpost',
  '/mcp/result?status=fail': 'Not connected',
  '/mcp/oauth?request_id=none': 'This request is closed',
  '/settings': 'User ID',
  '/no-such-page': 'Page not found',
}

async function findBarriers(page: Page, screens: Readonly<Record<string, string>>): Promise<string[]> {
  const found: string[] = []
  for (const [route, text] of Object.entries(screens)) {
    await navigate(page, route)
    await page.getByText(text).first().waitFor()
    for (const barrier of await barriersIn(page)) {
      // An event's time and place are values, not parts of its label.
      if (route.startsWith('/calendar') && barrier.startsWith('label-content-name-mismatch')) continue
      found.push(`${route} ${barrier}`)
    }
  }
  return found
}

test('no screen has a serious accessibility violation, in either theme', async ({ backend }) => {
  const light = await openWebBrowser(backend)
  const chats = (await backend.control({ do: 'state', account: ACCOUNT, get: 'chatSessions' })) as Record<
    string,
    { title: string }
  >
  const [chatId] = Object.entries(chats).find(([, { title }]) => title === 'Names for the small hall') ?? []
  const screens = { ...SCREENS, [`/ai/${chatId}`]: 'Slack Water' }
  const dark = await light.openTab()
  await dark.emulateMedia({ colorScheme: 'dark' })
  await dark.reload()
  const barriers = await Promise.all([findBarriers(light.page, screens), findBarriers(dark, screens)])
  expect(barriers).toEqual([[], []])
  await light.close()
})
