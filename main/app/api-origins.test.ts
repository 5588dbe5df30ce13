import { expect, test, vi } from 'vitest'
import { createTrustedRequesterPredicate } from '#main/ipc/trusted-sender'
import { createCorsBypassPredicate, installApiCorsRewrite } from './api-origins'

const isTarget = createCorsBypassPredicate(['https://api.example.com/tessaloom/api'])

test.each([
  ['https://api.example.com/other', true],
  ['wss://api.example.com/tessaloom/websocket', true],
  ['http://api.example.com/', false],
  ['https://static.us.tessaloom.invalid/logo.png', true],
  ['https://eu.files.tessaloom.invalid/a', true],
  ['https://notfiles.tessaloom.invalid/a', false],
  ['no address', false],
])('%s is one of our servers: %s', (address, expected) => {
  expect(isTarget(address)).toBe(expected)
})

test('only our own pages are trusted requesters', () => {
  const isTrusted = createTrustedRequesterPredicate(['http://localhost', 'tessaloom-global://app'])
  const requesters = ['http://localhost/auth', 'tessaloom-global://app/', 'http://localhost:3000/', 'https://a.b/', '']
  expect(requesters.map(isTrusted)).toEqual([true, true, false, false, false])
})

test('rewrites responses for our own frames only, on patterns that Chromium accepts', () => {
  const onHeadersReceived = vi.fn()
  installApiCorsRewrite({
    session: { webRequest: { onBeforeSendHeaders() {}, onHeadersReceived } } as never,
    appOrigins: ['http://localhost'],
    apiBaseUrls: ['http://127.0.0.1:4000/api'],
  })
  const [filter, listener] = onHeadersReceived.mock.calls[0] ?? []
  expect(filter.urls).toEqual(expect.arrayContaining(['http://127.0.0.1:4000/*', 'ws://127.0.0.1:4000/*']))
  expect(filter.urls.filter((pattern: string) => pattern.startsWith('*'))).toEqual([])

  function isRewrittenFor(frameUrl: string): boolean {
    const callback = vi.fn()
    const webContents = { isDestroyed: () => false, getURL: () => 'http://localhost/note' }
    const frame = { isDestroyed: () => false, url: frameUrl }
    listener({ url: 'http://127.0.0.1:4000/api/x', responseHeaders: {}, webContents, frame }, callback)
    return 'responseHeaders' in (callback.mock.calls[0]?.[0] ?? {})
  }
  expect(['http://localhost/note', 'https://foreign.example/'].map(isRewrittenFor)).toEqual([true, false])
})
