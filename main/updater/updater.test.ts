import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UpdaterSnapshot } from '#shared/ipc/updater'
import { classifyUpdaterInstallFailure } from './install-failure'
import { createUpdater, extractVersion, type UpdaterOptions } from './updater'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The defaults describe a packaged, signed Mac build with a valid feed, so updates are enabled
 * unless a test overrides an option. The override is shallow: a given `platform` or `release`
 * replaces the whole default object.
 */
function start(options: Partial<UpdaterOptions> = {}) {
  const host = Object.assign(new EventEmitter(), {
    setFeedURL: vi.fn(),
    checkForUpdates: vi.fn(),
    quitAndInstall: vi.fn(),
  })
  // Quitting emits 'before-quit' at once, which is the event the updater waits for to know that
  // the process is ending.
  const app = Object.assign(new EventEmitter(), {
    quit: vi.fn(() => void app.emit('before-quit')),
    releaseSingleInstanceLock: vi.fn(),
    requestSingleInstanceLock: vi.fn(() => true),
  })
  const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() }
  const reporter = { reportDesktopWarning: vi.fn(), addDesktopBreadcrumb: vi.fn() }
  const pushed: UpdaterSnapshot[] = []
  const updater = createUpdater({
    app: app as unknown as UpdaterOptions['app'],
    autoUpdater: host as unknown as UpdaterOptions['autoUpdater'],
    platform: { os: 'mac', isPackaged: true },
    release: { updateBaseUrl: 'https://updates.example/stable', signed: true, version: '1.0.0' },
    log,
    reporter,
    redact: (text) => text.replaceAll('ida', '<user>'),
    closeMacWindows: async () => true,
    onChange: (snapshot) => void pushed.push(snapshot),
    ...options,
  })
  // The release name is the third argument after the event and the notes, and the updater takes
  // the new version from it.
  const download = () => host.emit('update-downloaded', {}, 'notes', '1.2.0')
  return { updater, host, app, log, reporter, pushed, download }
}

test.each([
  { run: 'an unpackaged run', options: { platform: { os: 'mac', isPackaged: false } } },
  { run: 'an unsigned Mac build', options: { release: { updateBaseUrl: 'https://a.example', signed: false } } },
  { run: 'a feed by FTP', options: { release: { updateBaseUrl: 'ftp://a.example', signed: true } } },
])('$run has no updates', async ({ options }) => {
  // Each row breaks one condition for updates: packaging, signing or the protocol of the feed. Any
  // one of them is enough to make a check answer without asking the system.
  const { updater, host } = start(options as Partial<UpdaterOptions>)
  expect(updater.getState().updatesEnabled).toBe(false)
  expect(await updater.check()).toEqual({ hasUpdate: false })
  expect(host.checkForUpdates).not.toHaveBeenCalled()
})

test('a check that the system never answers ends in an error, and a late answer still counts', async () => {
  const { updater, host } = start()
  // Both calls are made before anything is awaited, so the second one joins the check that the
  // first has started.
  const both = Promise.all([updater.check(), updater.check()])
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await both).toEqual([{ hasUpdate: false }, { hasUpdate: false }])
  expect(host.checkForUpdates).toHaveBeenCalledOnce()
  expect(updater.getState()).toMatchObject({ phase: 'error', lastError: 'Update check timed out. Please try again.' })

  // The timeout removes the listeners of that one check, but those that keep the state stay for
  // the updater's lifetime. The late event therefore still moves the phase on and clears the
  // error.
  host.emit('update-available')
  expect(updater.getState()).toMatchObject({ phase: 'downloading', lastError: undefined })
})

test('pages hear of each step once', async () => {
  const { updater, host, pushed, download } = start()
  const check = updater.check()
  // The repeated 'checking-for-update' must not push a second snapshot, although its time of
  // checking would differ from the first.
  for (const event of ['checking-for-update', 'checking-for-update', 'update-available']) host.emit(event)
  expect(await check).toEqual({ hasUpdate: true })
  download()
  download()
  expect(pushed.map(({ phase }) => phase)).toEqual(['checking', 'downloading', 'downloaded'])
  expect(updater.getState().availableVersion).toBe('1.2.0')
})

test('an install gives up the instance lock, and takes it back when it fails', async () => {
  const { updater, host, app, reporter, download } = start()
  expect(await updater.install()).toBe('not-ready')
  download()
  // The error is emitted inside the call, so it arrives before `quitAndInstall` returns. The
  // expectation in here proves that the lock was given up before the system was asked to install.
  host.quitAndInstall.mockImplementationOnce(() => {
    expect(app.releaseSingleInstanceLock).toHaveBeenCalledOnce()
    host.emit('error', new Error('/Volumes/ida is a read-only volume'))
  })
  expect(await updater.install()).toBe('failed')
  expect(app.requestSingleInstanceLock).toHaveBeenCalledOnce()
  expect(reporter.reportDesktopWarning).toHaveBeenCalledWith(
    'Desktop update install failed',
    expect.objectContaining({
      key: ['install', 'read-only-volume'],
      extra: expect.objectContaining({
        availableVersion: '1.2.0',
        errorMessage: '/Volumes/<user> is a read-only volume',
      }),
    }),
  )

  // Another launch has become the application in the meantime.
  download()
  // The failed install left the phase at 'error', so the download event above is needed to make
  // the updater ready again. This time the system throws and emits no event.
  host.quitAndInstall.mockImplementationOnce(() => {
    throw new Error('broken')
  })
  // With the lock refused, the updater schedules its own quit with `setImmediate`. That timer is
  // fake too, so the outcome settles only once the timers are run.
  app.requestSingleInstanceLock.mockReturnValueOnce(false)
  const outcome = updater.install()
  await vi.runAllTimersAsync()
  expect(await outcome).toBe('quitting')
  expect(app.quit).toHaveBeenCalledOnce()
})

test('a window that stays open keeps the update from being installed', async () => {
  // Closing windows is a step of the Mac install alone, and the default platform here is a Mac.
  const { updater, host, download } = start({ closeMacWindows: async () => false })
  download()
  expect(await updater.install()).toBe('failed')
  expect(host.quitAndInstall).not.toHaveBeenCalled()
  expect(updater.getState().lastError).toBe('Could not close all windows for the update. Please try again.')
})

// The last row matches no pattern and so shows the fallback; the others must win over it.
test.each([
  ['EROFS: cannot write', 'read-only-volume'],
  ['The app was translocated', 'translocated'],
  ['Code signature at URL did not pass validation', 'signature-invalid'],
  ['No update available', 'no-update'],
  ['Something else', 'native-error'],
])('classifies "%s"', (message, kind) => {
  expect(classifyUpdaterInstallFailure(message, 'native-error')).toBe(kind)
})

// A non-string is skipped and "v1.2.3" fails on its leading letter. The third value passes because
// surrounding spaces are trimmed before the match.
test('a version is read only from a whole text', () => {
  expect(extractVersion(undefined, 'v1.2.3', ' 1.2.3-beta.1 ')).toBe('1.2.3-beta.1')
})
