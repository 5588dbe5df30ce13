import { expect, test } from 'vitest'
import { buildClientMetaHeaders } from './request-headers'

const headersOf = (meta: object) =>
  buildClientMetaHeaders({ appLocale: 'en', appVersion: '1.2.3', osVersion: 'macOS 15.0', ...meta })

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

test.each([
  ['zh', 'zh-Hans'],
  ['zh-SG', 'zh-Hans'],
  ['zh-TW', 'zh-Hant'],
  ['zh-MO', 'zh-Hant'],
  ['fr-CA', 'fr-CA'],
  ['no tag', 'no tag'],
])('the locale %s is sent as %s', (appLocale, language) => {
  expect(headersOf({ appLocale })['x-language']).toBe(language)
})
