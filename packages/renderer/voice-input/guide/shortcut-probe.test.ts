import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ShortcutProbeEvent } from '#shared/ipc/voice-input'
import { createShortcutProbeTester, type ProbeBridge } from './shortcut-probe'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const REFUSED = { success: false, error: { code: 'listener_not_ready', message: '', retryable: true } } as const
const STARTED = { success: true, data: { probeId: 'probe-1' } } as const

function setUp(reply: Awaited<ReturnType<ProbeBridge['startShortcutProbe']>>) {
  let push = (_: ShortcutProbeEvent) => {}
  const start = vi.fn(async () => reply)
  const stop = vi.fn(async () => ({ success: true, data: undefined }) as const)
  const notify = vi.fn()
  const view = new EventTarget()
  const bridge: ProbeBridge = {
    startShortcutProbe: start,
    stopShortcutProbe: stop,
    onShortcutProbeEvent(listener) {
      push = listener
      return () => {}
    },
  }
  const tester = createShortcutProbeTester({ bridge, view, notify, isListenerReady: () => true })
  return { tester, start, stop, notify, push, focus: () => view.dispatchEvent(new Event('focus')) }
}

test('a start that keeps failing is repeated at once, then once later, and afresh on focus', async () => {
  const { tester, start, focus } = setUp(REFUSED)
  tester.noteListenerReady()
  await vi.runAllTimersAsync()
  expect(start).toHaveBeenCalledTimes(3)
  focus()
  await vi.runAllTimersAsync()
  expect(start).toHaveBeenCalledTimes(5)
})

test('events may overtake the start, but those of another probe are dropped', async () => {
  const { notify, push } = setUp(STARTED)
  push({ type: 'probe_down', probeId: 'probe-1' })
  push({ type: 'probe_stopped', probeId: 'probe-0', reason: 'stopped' })
  await vi.runAllTimersAsync()
  push({ type: 'probe_down', probeId: 'probe-0' })
  push({ type: 'probe_up', probeId: 'probe-1' })
  expect(notify.mock.calls.flat()).toEqual(['down', 'up'])
})

test.each([
  ['interrupted', 2],
  ['window_blur', 1],
] as const)('after a stop for "%s" there were %i starts, and 2 once the window has focus', async (reason, starts) => {
  const { start, push, focus } = setUp(STARTED)
  await vi.runAllTimersAsync()
  push({ type: 'probe_stopped', probeId: 'probe-1', reason })
  await vi.runAllTimersAsync()
  expect(start).toHaveBeenCalledTimes(starts)
  focus()
  expect(start).toHaveBeenCalledTimes(2)
})

test('a probe whose start is still in flight is stopped', () => {
  const { tester, stop } = setUp(STARTED)
  tester.dispose()
  expect(stop).toHaveBeenCalledOnce()
})
