/*
 * Turns Electron's events about dead processes, frozen windows and failed page loads into reports.
 * Each listener first sorts out normal endings, then passes an error or warning to the reporter
 * with a key that groups equal faults. Exits that the application caused itself are kept as
 * breadcrumbs, so they can still explain a later fault. The listeners are never removed, so each
 * installer should run once per application or window.
 */
import type { App, BrowserWindow } from 'electron'
import type { DesktopReporter } from '#main/lib/reporter'
import { isLoadFailure } from '#main/windows/load-failure'
import { desktopReporter } from './desktop-reporter'
import { matchExpectedChildExit, setAppQuitting } from './expected-process-exits'

/** Reports child processes that end by themselves. */
export function installAppProcessWatchdogs(app: Pick<App, 'on'>, reporter: DesktopReporter = desktopReporter): void {
  // Shared with the matching of expected exits, so that processes ended during shutdown are not
  // reported as faults.
  app.on('will-quit', () => setAppQuitting(true))
  app.on('child-process-gone', (_, { type, reason, exitCode, serviceName, name }) => {
    if (reason === 'clean-exit') return
    // Ask once per event: an announced exit is used up by its match, so a second question could
    // get another answer.
    const cause = matchExpectedChildExit({ name, reason })
    if (cause !== null) {
      reporter.addDesktopBreadcrumb({
        category: 'desktop.process',
        message: `child process exit expected: ${type} (${reason})`,
        data: { cause, name, exitCode },
      })
      return
    }
    // The key holds type and reason but not name or exit code, so two utility processes that are
    // killed share one key. The name is found in the extra data.
    reporter.reportDesktopError(new Error(`child process gone: ${type} (${reason})`), {
      kind: 'process',
      key: ['child-gone', type, reason],
      tags: { process_type: type, gone_reason: reason },
      extra: { exitCode, serviceName, name },
    })
  })
}

/** Reports when a window's page crashes, hangs or cannot be loaded. */
export function installWindowWatchdogs(
  window: Pick<BrowserWindow, 'on'> & { readonly webContents: Pick<BrowserWindow['webContents'], 'on'> },
  name: string,
  reporter: DesktopReporter = desktopReporter,
): void {
  const { webContents } = window
  webContents.on('render-process-gone', (_, { reason, exitCode }) => {
    if (reason === 'clean-exit') return
    // Here the window's name is part of the key, which keeps the crashes of different windows
    // apart.
    reporter.reportDesktopError(new Error(`renderer gone: ${name} (${reason})`), {
      kind: 'process',
      key: ['renderer-gone', name, reason],
      tags: { window: name, gone_reason: reason },
      extra: { exitCode },
    })
  })
  // A warning rather than an error, because the window may recover, as the listener below records.
  window.on('unresponsive', () =>
    reporter.reportDesktopWarning(`window unresponsive: ${name}`, {
      kind: 'window',
      key: ['unresponsive', name],
      dedupKey: `window:unresponsive:${name}`,
    }),
  )
  window.on('responsive', () =>
    reporter.addDesktopBreadcrumb({ category: 'desktop.window', message: `window responsive again: ${name}` }),
  )
  webContents.on('did-fail-load', (_, errorCode, errorDescription, validatedURL, isMainFrame) => {
    // Aborted loads and failures in subframes are no faults of the window and stop here.
    if (!isLoadFailure(errorCode, isMainFrame)) return
    reporter.reportDesktopError(new Error(`window load failed: ${name} ${errorCode} ${errorDescription}`), {
      kind: 'window',
      key: ['load-failed', name, String(errorCode)],
      tags: { window: name, error_code: String(errorCode) },
      extra: { errorDescription, validatedURL },
    })
  })
}
