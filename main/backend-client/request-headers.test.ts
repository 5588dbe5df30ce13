/*
 * Checks how the app's version and locale turn into client headers, including versions that get no
 * build header.
 */
import { expect, test } from 'vitest'
import { buildClientMetaHeaders } from './request-headers'

const headersOf = (meta: object) =>
  buildClientMetaHeaders({ appLocale: 'en', appVersion: '1.2.3', osVersion: 'macOS 15.0', ...meta })

// Minor and patch have two digits each: 0.9.99 is 90000 + 9900. Without that limit, 1.100.0 would
// give 2000000, the same as 2.0.0.
test.each([
  ['1.2.3', '1020300'],
  ['2.10.0-beta.1', '2100000'],
  ['0.9.99', '99900'],
  ['1.100.0', undefined],
  ['1.2', undefined],
  ['10.0.1-rc.2+b', undefined],
])('version %s is build %s', (appVersion, build) => {
  expect(headersOf({ appVersion })['X-Build-Version']).toBe(build)
})

test('Chinese is named by its script', () => {
  expect(headersOf({ appLocale: 'zh-TW' })['x-language']).toBe('zh-Hant')
})
