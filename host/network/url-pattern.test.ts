/*
 * Checks which filters `parseUrlPattern` refuses and which addresses a parsed filter matches.
 */
import { expect, test } from 'vitest'
import { matchesUrl, parseUrlPattern } from './url-pattern'

test.each([
  '*://127.0.0.1:8080/*',
  'own://media:1/*',
  'https://a.example',
  'https:///*',
  'https://a.*/*',
  'a.example/*',
])('rejects %s', (pattern) => expect(() => parseUrlPattern(pattern)).toThrow('Invalid url pattern'))

// A filter without a port accepts 8443, `*` as the scheme leaves out `wss`, and `*.a.example`
// includes the bare host but not `not-a.example`, which lacks the dot.
test.each([
  ['*://a.example/*', 'https://a.example:8443/x', true],
  ['*://a.example/*', 'wss://a.example/x', false],
  ['https://*.a.example/*', 'https://a.example/', true],
  ['https://*.a.example/*', 'https://not-a.example/', false],
  ['http://127.0.0.1:8080/api/*', 'http://127.0.0.1:8080/api/x?y', true],
  ['http://127.0.0.1:8080/*', 'http://127.0.0.1:8081/', false],
])('%s against %s: %s', (pattern, url, matches) => {
  expect(matchesUrl(parseUrlPattern(pattern), url)).toBe(matches)
})
