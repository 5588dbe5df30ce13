import { expect, test } from 'vitest'
import { formatUnsupportedHandoffQuery } from './unsupported-handoff-query'

test.each([
  [' send it ', 'one\r\ntwo', '> one\n> two\n\nsend it'],
  ['send it', '  \n', 'send it'],
  ['', 'one\n\n two', '> one\n>\n>  two'],
  ['send it', undefined, 'send it'],
])('%j about %j', (instruction, selectedText, expected) => {
  expect(formatUnsupportedHandoffQuery(instruction, selectedText)).toBe(expected)
})
