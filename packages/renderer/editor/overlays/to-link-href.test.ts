import { expect, test } from 'vitest'
import { toLinkHref } from './to-link-href'

test.each([
  [' example.com/a ', 'https://example.com/a'],
  ['example.com:8080', 'https://example.com:8080'],
  ['http://example.com', 'http://example.com'],
  ['ida@example.com', 'mailto:ida@example.com'],
  ['two words', null],
  ['javascript:alert(1)', null],
])('%j links to %j', (typed, href) => {
  expect(toLinkHref(typed)).toBe(href)
})
