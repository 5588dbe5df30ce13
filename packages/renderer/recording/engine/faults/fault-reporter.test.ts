import { expect, onTestFinished, test, vi } from 'vitest'
import type { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { createRecordingEventLog } from '../session/event-log'
import { createInitialSessionState, toSessionSnapshot } from '../session/session-state'
import { createRecordingFaultReporter } from './fault-reporter'

function setUp() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const send = vi.fn<typeof reportRendererError>()
  const eventLog = createRecordingEventLog()
  const getSnapshot = () => toSessionSnapshot(createInitialSessionState())
  const getOwner = () => ({ account: 'uid-42', environment: 'test' })
  const reporter = createRecordingFaultReporter({ eventLog, getSnapshot, getOwner }, send)
  return { reporter, eventLog, sent: () => send.mock.calls.map(([, , options]) => options) }
}

test('counts repeats instead of sending them, but always sends a retry under the same trace', () => {
  const { reporter, sent } = setUp()
  const report = (options = {}) => reporter.report(new Error('No'), { scope: 'test', ...options })
  const fault = report()
  expect(report()).toBe(fault)
  vi.advanceTimersByTime(5000)
  report()
  report({ fault })
  expect(sent().map((options) => options?.contexts?.recording)).toMatchObject([
    { attempt: 1, traceId: fault.traceId },
    { attempt: 1, suppressedRepeats: 1 },
    { attempt: 2, traceId: fault.traceId },
  ])
})

test('tells nothing about devices, or about the session of another account', () => {
  const { reporter, eventLog, sent } = setUp()
  eventLog.record({
    type: 'DEVICES_CHANGED',
    atMs: 0,
    devices: [{ deviceId: 'd1', label: 'Ida’s phone', isDefault: false }],
  })
  reporter.report(new Error('No'))
  reporter.report(new Error('No'), { origin: reporter.captureOrigin({}, { account: 'uid-7', environment: 'test' }) })
  const [own, foreign] = sent()
  expect(own?.attachment?.data).toContain('DEVICES_CHANGED')
  expect(JSON.stringify(own)).not.toContain('Ida')
  expect([own?.user, JSON.parse(foreign?.attachment?.data ?? '').snapshot]).toEqual([{ id: '42' }, null])
})
