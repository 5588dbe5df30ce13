/*
 * Plays Electron's process and window events to the watchdogs and checks what becomes a report,
 * what becomes a breadcrumb and what is ignored. Plain event emitters stand for the application
 * and the window, and a collecting client stands for the crash service. The real reporter sits
 * between them, so its suppression of duplicates is tested along with the watchdogs. Order matters
 * within each test, because announced exits and earlier reports affect later events.
 */
import { EventEmitter } from 'node:events'
import type { App, BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createLateClient } from '#shared/diagnostic-feedback/late-client'
import { type CoreCrashClient, createDesktopReporter } from './desktop-reporter'
import { expectChildProcessExit, registerOwnedUtilityProcess } from './expected-process-exits'
import { installAppProcessWatchdogs, installWindowWatchdogs } from './watchdogs'

// Lets the first test pass ten seconds without waiting.
beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** A reporter whose client notes what would be sent. */
function listen() {
  const sent: unknown[] = []
  const crumbs: unknown[] = []
  const client = createLateClient<CoreCrashClient>()
  // The setters do nothing, as only the texts of errors and messages are compared.
  const scope = {
    setFingerprint: () => {},
    setTags: () => {},
    setExtras: () => {},
    captureException: (error: Error) => sent.push(error.message),
    captureMessage: (message: string) => sent.push(message),
  }
  // Notes the cause where there is one, since it tells why an exit was expected; otherwise the
  // message.
  client.provide({
    withScope: (use: (given: typeof scope) => void) => use(scope),
    addBreadcrumb: ({ message, data }: { message: string; data?: { cause?: string } }) =>
      crumbs.push(data?.cause ?? message),
  } as unknown as CoreCrashClient)
  return { reporter: createDesktopReporter(client), sent, crumbs }
}

test('the exit of a child process is reported once, unless the application ended it', () => {
  const { reporter, sent, crumbs } = listen()
  const app = new EventEmitter()
  installAppProcessWatchdogs(app as unknown as App, reporter)
  const exit = (name: string, reason: string) =>
    app.emit('child-process-gone', {}, { type: 'Utility', reason, exitCode: 9, name })

  // Leaves neither a report nor a breadcrumb.
  exit('radio', 'clean-exit')
  // One announcement covers one exit: the first 'killed' becomes a breadcrumb, the second is
  // reported, and the third is suppressed as its duplicate.
  expectChildProcessExit('radio')
  exit('radio', 'killed')
  exit('radio', 'killed')
  exit('radio', 'killed')
  expectChildProcessExit('radio')
  // An announcement does not excuse a crash, so this is reported.
  exit('radio', 'crashed')
  expectChildProcessExit('decoder')
  vi.advanceTimersByTime(10_001)
  registerOwnedUtilityProcess('radio')
  // From here the exit of a registered process counts as expected, with the cause 'app-quitting'.
  app.emit('will-quit')
  exit('radio', 'killed')

  expect(sent).toEqual(['child process gone: Utility (killed)', 'child process gone: Utility (crashed)'])
  expect(crumbs).toEqual(['terminated-by-app', 'Suppressed duplicate desktop report', 'app-quitting'])
})

test('crashes, hangs and failed loads of a window are reported once', () => {
  const { reporter, sent, crumbs } = listen()
  const window = Object.assign(new EventEmitter(), { webContents: new EventEmitter() })
  installWindowWatchdogs(window as unknown as BrowserWindow, 'main', reporter)
  const { webContents } = window
  // The second round repeats the same three faults, and each may be reported only once.
  for (const _ of [1, 2]) {
    window.emit('unresponsive')
    webContents.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 5 })
    webContents.emit('did-fail-load', {}, -6, 'ERR_FILE_NOT_FOUND', 'http://localhost/', true)
  }
  // These three must add no report: a clean exit, an aborted load, and a failure in a frame that
  // is not the main one.
  webContents.emit('render-process-gone', {}, { reason: 'clean-exit', exitCode: 0 })
  webContents.emit('did-fail-load', {}, -3, 'ERR_ABORTED', 'http://localhost/', true)
  webContents.emit('did-fail-load', {}, -7, 'ERR_TIMED_OUT', 'http://frame/', false)
  window.emit('responsive')

  expect(sent).toEqual([
    'window unresponsive: main',
    'renderer gone: main (crashed)',
    'window load failed: main -6 ERR_FILE_NOT_FOUND',
  ])
  // Recovery leaves a trace for later reports but is no report itself.
  expect(crumbs.at(-1)).toBe('window responsive again: main')
})
