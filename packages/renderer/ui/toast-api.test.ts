import { expect, test, vi } from 'vitest'
import { pageToasts, startShowingToasts, toastApi } from './toast-api'

test('a toast raised before the provider listens is shown once when it does', () => {
  const add = vi.spyOn(pageToasts, 'add')
  // Drops what other tests have raised.
  startShowingToasts()()
  add.mockClear()
  const shown = () => add.mock.calls.map(([toast]) => toast.title)

  toastApi.error('early')
  expect(shown()).toEqual([])
  const stop = startShowingToasts()
  toastApi.info('later')
  stop()
  startShowingToasts()()
  expect(shown()).toEqual(['early', 'later'])
})
