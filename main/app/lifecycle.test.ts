/*
 * Drives the lifecycle and its quit guard together, with a fake `app` and fake timers. Each
 * collaborator adds a word to one `events` list, so a test checks the order of the steps as well
 * as their presence.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AppLifecycleOptions, createAppLifecycle, TERMINATE_BUDGET_MS } from './lifecycle'

/**
 * Reports agreement only after `commit` has finished, so a failing commit rejects through
 * `askToLeave` and reaches the guard.
 */
const agree: AppLifecycleOptions['askToLeave'] = (commit) => commit().then(() => true)

function setUp(askToLeave = agree) {
  const events: string[] = []
  const note = (event: string) => () => void events.push(event)

  // Plays Electron's part: it sends the before-quit event and counts the application as ended when
  // nobody prevented it. It may name `lifecycle` before its declaration because it first runs
  // after `setUp` has assigned it.
  function quit(): void {
    const preventDefault = vi.fn()
    lifecycle.onBeforeQuit({ preventDefault })
    if (preventDefault.mock.calls.length === 0) events.push('ended')
  }

  const lifecycle = createAppLifecycle({
    app: { quit, exit: note('forced exit'), relaunch: note('relaunch') },
    log: { info() {}, warn() {}, error() {} },
    reporter: { reportDesktopWarning: note('reported') },
    askToLeave(commit) {
      events.push('asked')
      return askToLeave(commit)
    },
    showMainWindow: async () => note('main window')(),
  })
  lifecycle.onQuit({ finalize: (target) => note(`finalize ${target}`)(), recover: note('recover') })
  return { lifecycle, events, quit }
}

// The fake timers also hold `setImmediate`, through which the guard repeats the quit, so 'ended'
// appears only once a test runs the timers.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('two quit requests share one approval', async () => {
  const { events, quit } = setUp()
  quit()
  quit()
  await vi.runAllTimersAsync()
  expect(events).toEqual(['asked', 'finalize quit', 'ended'])
})

test.each([
  ['approved', agree, ['asked', 'finalize quit', 'relaunch', 'ended']],
  ['refused', async () => false, ['asked']],
])('a relaunch whose quit is %s', async (_, askToLeave, expected) => {
  const { lifecycle, events } = setUp(askToLeave)
  await lifecycle.relaunch()
  await vi.runAllTimersAsync()
  expect(events).toEqual(expected)
})

test('a failed step restores the application, and the next quit runs every step again', async () => {
  const { lifecycle, events, quit } = setUp()
  // This step runs after the one from `setUp`, so 'finalize quit' is noted before the failure. It
  // rejects once only, which lets the second quit pass.
  lifecycle.onQuit({ finalize: vi.fn().mockRejectedValueOnce(new Error('stuck')) })
  quit()
  await vi.runAllTimersAsync()
  // `isQuitting()` is read first, and `splice(0)` empties the list so that the second quit is
  // checked on its own.
  expect([lifecycle.isQuitting(), ...events.splice(0)]).toEqual([
    false,
    'asked',
    'finalize quit',
    'recover',
    'main window',
    'reported',
  ])
  quit()
  await vi.runAllTimersAsync()
  expect(events).toEqual(['asked', 'finalize quit', 'ended'])
})

test('an update that does not start its quit restores the application without a report', async () => {
  const { lifecycle, events } = setUp()
  // There is no 'asked', because `commitPrepared` skips the question. An exit that answers false
  // counts as a failure, but recovery returns before the report when the target is 'update'.
  await lifecycle.commitPrepared(async () => false)
  expect(events).toEqual(['finalize update', 'recover', 'main window'])
})

test('a termination signal stops the services and exits while a question is still open', async () => {
  const { lifecycle, events } = setUp(() => new Promise(() => {}))
  void lifecycle.terminate()
  // One budget is enough: it ends the wait for the open question, and the services then stop at
  // once without using the second.
  await vi.advanceTimersByTimeAsync(TERMINATE_BUDGET_MS)
  expect(events).toEqual(['asked', 'finalize quit', 'forced exit'])
})
