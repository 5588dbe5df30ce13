import type { Page } from 'playwright-core'
import { expect, test } from '../lib/test'

/** Returns the directive that stopped an injected handler, or "ran". */
function injectHandler(page: Page): Promise<unknown> {
  return page.evaluate(`new Promise((resolve) => {
    window.reportInjection = resolve
    addEventListener('securitypolicyviolation', (event) => event.blockedURI === 'inline' && resolve(event.violatedDirective))
    document.createElement('div').innerHTML = '<img src="/missing.png" onerror="reportInjection(\\'ran\\')">'
  })`)
}

test.for([
  { source: 'the page server', env: {} },
  { source: 'the app protocol', env: { HOST_PACKAGED: '1' } },
])('a page from $source runs its own inline script, but no injected markup', async ({ env }, { launch }) => {
  const { page } = await launch({ account: null, env })
  expect(await page.locator('html').getAttribute('data-material')).not.toBeNull()
  expect(await injectHandler(page)).toBe('script-src-attr')
})
