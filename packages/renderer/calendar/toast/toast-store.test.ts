import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { calendarToasts, createToastStore, registerToastHost, showToast, TOAST_LIMIT } from './toast-store'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp() {
  const store = createToastStore()
  return { ...store, shown: () => store.toasts.get().map(({ message }) => message) }
}

test('an operation keeps its place when it is replaced; any other id moves to the front', () => {
  const { showToast, shown } = setUp()
  showToast('syncing', { id: 'op:1', tone: 'syncing' })
  showToast('saving', { id: 'save' })
  showToast('plain', { id: ' ' })
  showToast('synced', { id: 'op:1' })
  showToast('saved', { id: 'save' })
  expect(shown()).toEqual(['saved', 'plain', 'synced'])
})

test('a full stack drops the oldest, and an operation cannot come back from beyond the limit', () => {
  const { showToast, shown } = setUp()
  showToast('old', { id: 'op:1' })
  for (let index = 0; index < TOAST_LIMIT; index += 1) showToast('new')
  showToast('old again', { id: 'op:1' })
  expect([shown(), vi.getTimerCount()]).toEqual([Array(TOAST_LIMIT).fill('new'), TOAST_LIMIT])
})

test('a pause keeps the rest of the time', () => {
  const { showToast, setPaused, shown } = setUp()
  showToast('notice', { durationMs: 1000 })
  vi.advanceTimersByTime(600)
  setPaused(true)
  vi.advanceTimersByTime(5000)
  setPaused(false)
  vi.advanceTimersByTime(399)
  expect(shown()).toEqual(['notice'])
  vi.advanceTimersByTime(1)
  expect(shown()).toEqual([])
})

test('what has changed while the calendar was left is not shown as it was before', () => {
  const leave = registerToastHost()
  showToast('syncing', { id: 'op:1', tone: 'syncing' })
  leave()
  showToast('synced', { id: 'op:1' })
  expect(calendarToasts.toasts.get()).toEqual([])
})
