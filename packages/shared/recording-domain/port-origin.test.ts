import { expect, test } from 'vitest'
import { isTrustedVaultPortOrigin, normalizeVaultOrigin } from './port-origin'

test.each([
  ['tessaloom://app', true],
  ['tessaloom-global://app', true],
  ['http://localhost', true],
  ['http://localhost:3000', true],
  ['http://[::1]:3000', true],
  ['tessaloom://app/', false],
  ['tessaloom://recording-media', false],
  ['http://example.com', false],
  ['http://ann@localhost', false],
  ['http://LOCALHOST', false],
  ['file://app', false],
  ['null', false],
  ['*', false],
  ['', false],
])('a page at "%s" may hold a vault port: %s', (origin, trusted) => {
  expect(isTrustedVaultPortOrigin(origin, origin)).toBe(trusted)
})

test('the page must be where the core expects it', () => {
  expect(isTrustedVaultPortOrigin('tessaloom://app', 'tessaloom-global://app')).toBe(false)
  expect(normalizeVaultOrigin('tessaloom://app/boards/1?a=b')).toBe('tessaloom://app')
  expect(normalizeVaultOrigin('http://ann:secret@localhost/')).toBeUndefined()
  expect(normalizeVaultOrigin('null')).toBeUndefined()
})
