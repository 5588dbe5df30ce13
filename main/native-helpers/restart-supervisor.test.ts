/*
 * Tests both supervisors on fake timers, so that delays of many seconds pass at once. `watch`
 * supplies options whose callbacks write to one log, and a switch for whether a restart is still
 * wanted. The tests compare that log with the expected schedule of restarts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPermissionAwareSupervisor } from './permission-aware-supervisor'
import { createRestartSupervisor } from './restart-supervisor'

const exit = { code: 1, signal: null }

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

function watch() {
  const heard: string[] = []
  // A mutable object, so that a test can change the answer of `shouldRestart` between an exit and
  // the end of its delay.
  const owner = { wanted: true }
  const options = {
    name: 'helper',
    restart: () => heard.push('restart'),
    shouldRestart: () => owner.wanted,
    onRestartScheduled: ({ attempt, delayMs }: { attempt: number; delayMs: number }) =>
      heard.push(`${attempt} in ${delayMs}`),
    onGaveUp: ({ attempts }: { attempts: number }) => heard.push(`gave up after ${attempts}`),
  }
  return { heard, owner, options }
}

test('restarts after 1, 5 and 15 s, gives up at the fourth exit, and works again once ready', () => {
  const { heard, options } = watch()
  const supervisor = createRestartSupervisor(options)
  // The second exit in each round comes while a restart is pending, or after giving up, and is
  // ignored. Rounds one to three restart, the fourth gives up and the fifth adds nothing.
  for (let count = 0; count < 5; count += 1) {
    supervisor.handleUnexpectedExit(exit)
    supervisor.handleUnexpectedExit(exit)
    vi.runAllTimers()
  }
  const firstEpisode = ['1 in 1000', 'restart', '2 in 5000', 'restart', '3 in 15000', 'restart', 'gave up after 3']
  expect(heard).toEqual(firstEpisode)

  supervisor.notifyReady()
  supervisor.handleUnexpectedExit(exit)
  expect(heard.slice(firstEpisode.length)).toEqual(['1 in 1000'])
  // Disposing clears the pending timer, so running the timers afterwards logs no 'restart'.
  supervisor.dispose()
  vi.runAllTimers()
  expect(heard.at(-1)).toBe('1 in 1000')
})

test('an exit that needs no restart uses no attempt, but a cancelled restart does', () => {
  const { heard, owner, options } = watch()
  // With an empty list no delay is found and 0 is used.
  const supervisor = createRestartSupervisor({ ...options, backoffMs: [] })
  owner.wanted = false
  supervisor.handleUnexpectedExit(exit)
  owner.wanted = true
  supervisor.handleUnexpectedExit(exit)
  // The attempt was counted when the restart was scheduled, so refusing it at the end of the delay
  // does not give it back, and the next exit is number 2.
  owner.wanted = false
  vi.runAllTimers()
  owner.wanted = true
  supervisor.handleUnexpectedExit(exit)
  expect(heard).toEqual(['1 in 0', '2 in 0'])
})

test.each([
  { readyMs: 29_000, next: '2 in 5000' },
  { readyMs: 30_000, next: '1 in 1000' },
])('a helper ready for $readyMs ms restarts next with "$next"', ({ readyMs, next }) => {
  const { heard, options } = watch()
  const supervisor = createPermissionAwareSupervisor(options)
  supervisor.handleUnexpectedExit(exit)
  vi.runAllTimers()
  supervisor.noteStatus({ kind: 'ready' })
  // The second 'ready' comes one second before the end and must not restart the window. In the
  // first row 28,000 + 1,000 ms falls short of 30,000, so the next exit is still attempt 2. In the
  // second row the window just completes and the count starts again.
  vi.advanceTimersByTime(readyMs - 1000)
  supervisor.noteStatus({ kind: 'ready' })
  vi.advanceTimersByTime(1000)
  supervisor.handleUnexpectedExit(exit)
  expect(heard.at(-1)).toBe(next)
})

test('a helper without its permission waits for it', () => {
  const { heard, options } = watch()
  const supervisor = createPermissionAwareSupervisor({ ...options, onPermissionBlocked: () => heard.push('blocked') })
  supervisor.noteStatus({ kind: 'permission_error', message: 'not allowed' })
  // This exit is ignored while the permission is missing. The one after 'starting' is therefore
  // attempt 1.
  supervisor.handleUnexpectedExit(exit)
  supervisor.noteStatus({ kind: 'starting' })
  supervisor.handleUnexpectedExit(exit)
  expect(heard).toEqual(['blocked', '1 in 1000'])
})
