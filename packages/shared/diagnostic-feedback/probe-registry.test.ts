/*
 * Runs one registry with probes that answer, hang, reject, throw or are removed, and expects one
 * collection to report on each that is still registered. Fake timers make the budget exact.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createDiagnosticProbeRegistry } from './probe-registry'

afterEach(() => {
  vi.useRealTimers()
})

test('every probe answers within the budget, whatever the others do', async () => {
  vi.useFakeTimers()
  const { registerDiagnosticProbe, collectDiagnosticProbes } = createDiagnosticProbeRegistry()
  const replaced = registerDiagnosticProbe({ id: 'scene', collect: () => 'old' })
  registerDiagnosticProbe({ id: ' scene ', collect: ({ scene }) => scene })
  // The id " scene " is trimmed and has taken the place of the first probe, so this outdated
  // remover must leave the new one alone.
  replaced()
  registerDiagnosticProbe({ id: ' ', collect: () => 'nameless' })
  registerDiagnosticProbe({ id: 'silent', collect: () => new Promise(() => {}) })
  registerDiagnosticProbe({
    id: 'late',
    // Answers one millisecond before the default budget of 800 ends; a date is not plain data, so
    // its placeholder is expected.
    collect: () => new Promise((resolve) => setTimeout(() => resolve(new Date()), 799)),
  })
  registerDiagnosticProbe({ id: 'rejecting', collect: () => Promise.reject(new RangeError()) })
  const remove = registerDiagnosticProbe({ id: 'removed', collect: () => 1 })
  remove()
  registerDiagnosticProbe({
    id: 'throwing',
    collect() {
      throw new TypeError()
    },
  })

  const results = collectDiagnosticProbes({ scene: 'recording' })
  await vi.advanceTimersByTimeAsync(800)
  // Comparing entries checks the order of registration as well.
  expect(Object.entries(await results)).toEqual([
    ['scene', 'recording'],
    ['silent', { __probeStatus: 'timed-out', errorName: 'TimeoutError' }],
    ['late', '[Unserializable:Date]'],
    ['rejecting', { __probeStatus: 'failed', errorName: 'RangeError' }],
    ['throwing', { __probeStatus: 'failed', errorName: 'TypeError' }],
  ])
})
