import { beforeEach, expect, test, vi } from 'vitest'
import { isWeChatCallbackOurs, markWeChatSignIn, takeWeChatSignInMark } from './sign-in-mark'

const TEN_MINUTES_MS = 10 * 60_000

beforeEach(() => {
  const stored = new Map<string, string>()
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  }
  vi.stubGlobal('window', { localStorage })
})

test('accepts a callback once, for the sign-in that began here', () => {
  const state = markWeChatSignIn()
  expect([takeWeChatSignInMark(state), takeWeChatSignInMark(state)]).toEqual([true, false])
})

test('a made-up callback does not end the sign-in that began here', () => {
  const state = markWeChatSignIn()
  expect([isWeChatCallbackOurs('any'), takeWeChatSignInMark('any')]).toEqual([false, false])
  expect([isWeChatCallbackOurs(state), takeWeChatSignInMark(state)]).toEqual([true, true])
})

test.each([
  { callback: 'nobody asked for', take: () => takeWeChatSignInMark('any') },
  { callback: 'with another state', take: () => takeWeChatSignInMark(`${markWeChatSignIn()}x`) },
  { callback: 'without a state', take: () => markWeChatSignIn() && takeWeChatSignInMark(undefined) },
  { callback: 'after ten minutes', take: () => takeWeChatSignInMark(markWeChatSignIn(0), TEN_MINUTES_MS + 1) },
])('rejects a callback $callback', ({ take }) => {
  expect(take()).toBe(false)
})
