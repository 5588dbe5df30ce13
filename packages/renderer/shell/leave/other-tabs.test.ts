/*
 * Checks that `joinOtherTabs` resolves to true when both lock calls reject, since no other tab is
 * then listed and none is asked.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { joinOtherTabs } from './other-tabs'

test('a browser that refuses locks lets the user sign out', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  const refuse = () => Promise.reject(new DOMException('Access is denied', 'SecurityError'))
  vi.stubGlobal('navigator', { locks: { request: refuse, query: refuse } })
  expect(await joinOtherTabs()({ operationId: 'sign-out', action: 'prepare' })).toBe(true)
})
