import { expect, test } from 'vitest'
import { createCorsBypassPredicate, createTrustedRequesterPredicate } from './api-origins'

const isTarget = createCorsBypassPredicate(['https://api.example.com/tessaloom/api'])

test.each([
  ['https://api.example.com/other', true],
  ['wss://api.example.com/tessaloom/websocket', true],
  ['http://api.example.com/', false],
  ['https://static.us.tessaloom.invalid/logo.png', true],
  ['https://eu.files.tessaloom.invalid/a', true],
  ['https://notfiles.tessaloom.invalid/a', false],
  ['no address', false],
])('%s is a server of ours: %s', (address, expected) => {
  expect(isTarget(address)).toBe(expected)
})

test('only our own pages are trusted requesters', () => {
  const isTrusted = createTrustedRequesterPredicate(['http://localhost', 'tessaloom-global://app'])
  const requesters = ['http://localhost/auth', 'tessaloom-global://app/', 'http://localhost:3000/', 'https://a.b/', '']
  expect(requesters.map(isTrusted)).toEqual([true, true, false, false, false])
})
