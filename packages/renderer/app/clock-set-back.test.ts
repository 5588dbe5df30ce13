import { QueryClient } from '@tanstack/react-query'
import { expect, onTestFinished, test, vi } from 'vitest'
import { reloadWhenClockIsSetBack } from './clock-set-back'

test('what was loaded while the clock was ahead is loaded again once it is right', async () => {
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  const window = new EventTarget()
  vi.stubGlobal('window', window)
  vi.stubGlobal('document', new EventTarget())
  const client = new QueryClient()
  const queryFn = vi.fn(async () => 'tasks')
  const read = () => client.fetchQuery({ queryKey: ['tasks'], queryFn, staleTime: 60_000 })

  const loads = []
  vi.setSystemTime('2030-01-02')
  const stop = reloadWhenClockIsSetBack(client)
  for (const now of ['2030-01-02T00:00:10', '2030-01-01']) {
    vi.setSystemTime(now)
    window.dispatchEvent(new Event('focus'))
    await read()
    await read()
    loads.push(queryFn.mock.calls.length)
  }
  stop()
  client.clear()
  expect(loads).toEqual([1, 2])
})
