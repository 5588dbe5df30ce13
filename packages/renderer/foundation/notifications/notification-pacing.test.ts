import { afterEach, expect, test, vi } from 'vitest'
import { notifyWhenAway } from './notification-pacing'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('one notification at a time, none of what this page shows in front, and a lost one delays no other', async () => {
  vi.useFakeTimers()
  const state = { visible: true, focused: true }
  const show = vi.fn(async (_: { title: string }) => ({ success: true, data: true }))
  vi.stubGlobal('window', { __TESSALOOM__: { notification: { show, windowState: () => state } } })
  const notify = (title: string, isShownHere = true) =>
    notifyWhenAway({ title, description: '' }, { kind: 'app-update' }, isShownHere)

  await notify('in front')
  show.mockResolvedValueOnce({ success: true, data: false })
  await notify('lost', false)
  state.focused = false
  await notify('shown')
  await notify('too soon')
  vi.advanceTimersByTime(10_000)
  await notify('later')
  expect(show.mock.calls.map(([{ title }]) => title)).toEqual(['lost', 'shown', 'later'])
})
