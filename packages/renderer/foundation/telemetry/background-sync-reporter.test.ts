import { expect, test } from 'vitest'
import { createBackgroundSyncReporter } from './background-sync-reporter'

test('reports once per run of failures, and counts none while offline or just after waking', () => {
  const world = { nowMs: 0, isOnline: false, reports: 0 }
  const reporter = createBackgroundSyncReporter({
    scope: 'test',
    wakeGraceMs: 100,
    now: () => world.nowMs,
    isOnline: () => world.isOnline,
    onBreadcrumb() {},
    onReport() {
      world.reports += 1
    },
  })
  const fail = (times: number) =>
    Array.from(
      { length: times },
      () => reporter.recordTransientFailure(new Error('down'), { kind: 'network', pendingCount: 1 }).reported,
    )

  fail(3)
  world.isOnline = true
  reporter.markWake()
  world.nowMs = 99
  fail(3)
  world.nowMs = 100
  expect(fail(4)).toEqual([false, false, true, false])
  reporter.recordSuccess()
  fail(3)
  expect(world.reports).toBe(2)
})
