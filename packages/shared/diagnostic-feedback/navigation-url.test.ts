/*
 * Checks how addresses become route patterns, and which addresses the two URL filters accept.
 */
import { expect, test } from 'vitest'
import { isSafeHttpUrl, toHttpUrl } from './http-url'
import { sanitizeDiagnosticNavigationUrl } from './navigation-url'

// The 25 letters are one more than a page name may have, so they count as an id. A shared note
// loses everything behind its first id too.
test.each([
  ['https://app.example/boards/123/items?q=1#x', 'https://app.example/boards/:id/items'],
  ['/boards/8f14e45f-ceea-467a/memo', '/boards/:id/memo'],
  ['/ai/skills/123', '/ai/skills/:id'],
  ['/ai/8f3a', '/ai/:id'],
  ['/note/share/abc/def', '/note/share/:id'],
  ['/settings/account', '/settings/account'],
  [`/${'a'.repeat(25)}`, '/:id'],
  ['file:///home/bob/x', 'file:///[REDACTED_PATH]'],
  ['[REDACTED_PATH]', '[REDACTED_PATH]'],
  ['', ''],
])('%s belongs to the route %s', (url, route) => {
  expect(sanitizeDiagnosticNavigationUrl(url)).toBe(route)
})

// The padded address comes back trimmed. Both filters take encrypted addresses, but plain http
// passes the second one only for `[::1]`.
test('opens only web URLs, and unencrypted ones only on this machine', () => {
  const addresses = [
    ' https://a.example/x ',
    'http://a.example',
    'http://[::1]:80/',
    'mailto:a@b.example',
    'javascript:1',
  ]
  expect(addresses.map(toHttpUrl)).toEqual(['https://a.example/x', 'http://a.example', 'http://[::1]:80/', null, null])
  expect(addresses.map(isSafeHttpUrl)).toEqual(['https://a.example/x', null, 'http://[::1]:80/', null, null])
})
