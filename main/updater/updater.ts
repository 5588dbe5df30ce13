/*
 * Keeps one snapshot of the update state in step with the events of Electron's autoUpdater, and
 * runs checks and installs on top of it. Permanent listeners, set up on creation, translate each
 * event into a phase and announce changes through `onChange`. A check or an install adds
 * short-lived listeners of its own, which settle its promise and are removed afterwards. An
 * install needs the phase 'downloaded', which the host's download event sets. A failed install
 * leaves the phase at 'error', so another download event must come before the next try.
 */
import type { App, AutoUpdater } from 'electron'
import type { HostPlatform } from '#main/lib/host-platform'
import type { DesktopReporter } from '#main/lib/reporter'
import { createDeferred } from '#shared/async/deferred'
import type { ReleaseMetadata } from '#shared/identity/release-metadata'
import {
  isSameUpdaterSnapshot,
  UPDATE_CHECK_TIMEOUT_MESSAGE,
  UPDATE_WINDOW_CLOSE_MESSAGE,
  type UpdaterSnapshot,
} from '#shared/ipc/updater'
import {
  classifyUpdaterInstallFailure,
  type FallbackFailureKind,
  type InstallFailureKind,
  type InstallFailureReportOptions,
  reportUpdaterInstallFailure,
} from './install-failure'

const UPDATE_CHECK_TIMEOUT_MS = 15_000
const FEED_FILE_NAME = 'RELEASES.json'
/**
 * The whole text must be a version: "1.2.0" and "1.2.3-beta.1" match, while "v1.2.3" and "1.2" do
 * not.
 */
const VERSION_PATTERN = /^\d+\.\d+\.\d+(?:-[A-Za-z0-9.-]+)?$/
const MAX_BREADCRUMB_LENGTH = 200

type InstallOutcome = 'not-ready' | 'failed' | 'quitting'

/**
 * `os` is left out because it is taken from `platform` when a failure is reported. The reporter is
 * declared again because the updater also needs breadcrumbs.
 */
export interface UpdaterOptions extends Omit<InstallFailureReportOptions, 'os' | 'reporter'> {
  readonly app: Pick<App, 'once' | 'off' | 'quit' | 'releaseSingleInstanceLock' | 'requestSingleInstanceLock'>
  readonly autoUpdater: Pick<AutoUpdater, 'setFeedURL' | 'checkForUpdates' | 'quitAndInstall' | 'on' | 'once' | 'off'>
  readonly platform: Pick<HostPlatform, 'os' | 'isPackaged'>
  readonly release: Pick<ReleaseMetadata, 'updateBaseUrl' | 'signed' | 'version'>
  readonly reporter: Pick<DesktopReporter, 'reportDesktopWarning' | 'addDesktopBreadcrumb'>
  /** Closes every window before an install. False when one stayed open. */
  closeMacWindows(): Promise<boolean>
  onChange(snapshot: UpdaterSnapshot): void
}

export interface Updater {
  getState(): UpdaterSnapshot
  /** Whether there is an update, whose download has then begun. Never rejects. */
  check(): Promise<{ hasUpdate: boolean }>
  /** Installs a downloaded update, which ends the process. Run it from the quit guard. Never rejects. */
  install(): Promise<InstallOutcome>
}

export function isUpdateInstallSupported(
  { signed }: Pick<ReleaseMetadata, 'signed'>,
  { os }: Pick<HostPlatform, 'os'>,
): boolean {
  // macOS replaces only signed applications.
  return os !== 'mac' || signed
}

export function isValidUpdateUrl(address: string): boolean {
  return URL.canParse(address) && ['http:', 'https:'].includes(new URL(address).protocol)
}

export function extractVersion(...values: unknown[]): string | undefined {
  return values
    .filter((value) => typeof value === 'string')
    .map((value) => value.trim())
    .find((value) => VERSION_PATTERN.test(value))
}

/**
 * Signing is tested before the address, so an unsigned Mac build gets the log line about signing
 * whatever its address is.
 */
function findUpdateUrl({ release, platform, log }: UpdaterOptions): string | null {
  const { updateBaseUrl } = release
  if (!isUpdateInstallSupported(release, platform)) {
    log.info('updater', 'Updates disabled: unsigned darwin build')
    return null
  }
  if (isValidUpdateUrl(updateBaseUrl)) return updateBaseUrl
  if (updateBaseUrl !== '') log.warn('updater', 'Ignoring invalid update URL', { url: updateBaseUrl })
  return null
}

const describeError = (error: unknown) => (error instanceof Error ? error.message : String(error))

/** Wraps the host's own updater, which reads the release feed, downloads and installs. */
export function createUpdater(options: UpdaterOptions): Updater {
  const { app, autoUpdater, platform, reporter, redact } = options
  // This runs before `snapshot` and `checking` are initialised, so `connectFeed` must not touch
  // either of them: reading a `let` before its declaration throws.
  const updatesEnabled = connectFeed()
  let snapshot: UpdaterSnapshot = { updatesEnabled, phase: 'idle', currentVersion: options.release.version }
  let checking: Promise<{ hasUpdate: boolean }> | null = null

  function connectFeed(): boolean {
    const updateUrl = findUpdateUrl(options)
    if (updateUrl === null) return false
    if (!platform.isPackaged) return false
    try {
      autoUpdater.setFeedURL({ url: `${updateUrl}/${FEED_FILE_NAME}`, serverType: 'json' })
      return true
    } catch (error) {
      // macOS refuses an application whose signature it cannot read. It must still start.
      options.log.warn('updater', 'The system refused the update feed', { error: describeError(error) })
      return false
    }
  }

  // Each change drops the last error unless it brings one along, while other fields stay until
  // they are overwritten. A field given as undefined is overwritten too, which is how 'up-to-date'
  // clears the available version. A snapshot equal to the present one is neither stored nor
  // announced. Otherwise a new object takes its place, so snapshots handed out earlier do not
  // change.
  function update(change: Partial<UpdaterSnapshot>): void {
    const next = { ...snapshot, lastError: undefined, ...change }
    if (isSameUpdaterSnapshot(snapshot, next)) return
    snapshot = next
    options.onChange(next)
  }

  const fail = (error: unknown) => update({ phase: 'error', lastError: describeError(error) })
  const now = () => new Date().toISOString()

  autoUpdater.on('checking-for-update', () => {
    // A repeated event would bring a new time and so look like a change. It is dropped once this
    // phase has its time.
    if (snapshot.phase === 'checking' && snapshot.lastCheckedAt !== undefined) return
    update({ phase: 'checking', lastCheckedAt: now() })
  })
  autoUpdater.on('update-available', () => update({ phase: 'downloading' }))
  // The time set when checking began is kept; the present time fills in when there is none yet.
  autoUpdater.on('update-not-available', () =>
    update({ phase: 'up-to-date', availableVersion: undefined, lastCheckedAt: snapshot.lastCheckedAt ?? now() }),
  )
  // When the release name is no version, the one already known stays.
  autoUpdater.on('update-downloaded', (_event, _notes, releaseName) =>
    update({ phase: 'downloaded', availableVersion: extractVersion(releaseName) ?? snapshot.availableVersion }),
  )
  autoUpdater.on('before-quit-for-update', () => update({ phase: 'installing' }))
  // An 'error' event without a listener is thrown by the emitter, so this one stays attached for
  // good. Being registered first, it also runs before the listeners of a check or an install,
  // which then find the error already in the snapshot. The breadcrumb is written before `fail`,
  // since it records the phase in which the error struck.
  autoUpdater.on('error', (error: unknown) => {
    const message = redact(describeError(error)).slice(0, MAX_BREADCRUMB_LENGTH)
    reporter.addDesktopBreadcrumb({
      category: 'updater',
      message: 'autoUpdater error',
      level: 'warning',
      data: { phase: snapshot.phase, message },
    })
    fail(error)
  })

  // The listeners here only settle the promise; the phase is the work of the permanent ones. They
  // are attached before the host is asked, so an answer given during the call is not missed. The
  // first answer decides, and later calls of `resolve` change nothing.
  async function runCheck(): Promise<{ hasUpdate: boolean }> {
    const { promise, resolve } = createDeferred<boolean>()
    const onAvailable = () => resolve(true)
    const onNone = () => resolve(false)
    autoUpdater.once('update-available', onAvailable)
    autoUpdater.once('update-not-available', onNone)
    autoUpdater.once('error', onNone)
    // If the host stays silent for 15 seconds, the check ends as an error without an update.
    // Without this the promise would stay pending, and each later check would join it.
    const timer = setTimeout(() => {
      fail(UPDATE_CHECK_TIMEOUT_MESSAGE)
      resolve(false)
    }, UPDATE_CHECK_TIMEOUT_MS)
    try {
      autoUpdater.checkForUpdates()
    } catch (error) {
      // A throw brings no event with it, so the error is stored and the promise settled here.
      fail(error)
      resolve(false)
    }
    const hasUpdate = await promise
    clearTimeout(timer)
    // Each check adds its own listeners, and a `once` listener whose event did not come would
    // otherwise stay attached.
    autoUpdater.off('update-available', onAvailable)
    autoUpdater.off('update-not-available', onNone)
    autoUpdater.off('error', onNone)
    return { hasUpdate }
  }

  // The snapshot is read at the time of the call, so callers store the error first for it to be
  // part of the report.
  function reportFailure(kind: InstallFailureKind, error: unknown): void {
    reportUpdaterInstallFailure({ ...options, os: platform.os }, kind, error, snapshot)
  }

  /** Resolves with the host's first answer: the quit that the install needs, or an error. */
  async function quitAndInstall(): Promise<'quitting' | 'failed'> {
    const { promise, resolve } = createDeferred<'quitting' | 'failed'>()
    const onQuit = () => resolve('quitting')
    // Builds a handler for one way of failing. The message decides the kind where a pattern
    // matches it; the fallback tells an error event from a throw where none does.
    const refuse = (fallback: FallbackFailureKind) => (error: unknown) => {
      reportFailure(classifyUpdaterInstallFailure(describeError(error), fallback), error)
      resolve('failed')
    }
    const onError = refuse('native-error')
    app.once('before-quit', onQuit)
    autoUpdater.once('error', onError)
    // The new version may start before this process has ended.
    app.releaseSingleInstanceLock()
    try {
      autoUpdater.quitAndInstall()
    } catch (error) {
      // An error event has already been stored by the permanent listener. A throw has not, so it
      // is stored here before the report reads the snapshot.
      fail(error)
      refuse('native-throw')(error)
    }
    const outcome = await promise
    app.off('before-quit', onQuit)
    autoUpdater.off('error', onError)
    return outcome
  }

  /** Another launch may have become the application's instance in the meantime. This one then makes room for it. */
  function keepRunning(): Promise<InstallOutcome> | InstallOutcome {
    // With the lock regained, this process goes on as before and the install counts as failed.
    if (app.requestSingleInstanceLock()) return 'failed'
    const { promise, resolve } = createDeferred<InstallOutcome>()
    // The listener must be in place before the quit begins, as 'before-quit' is what settles the
    // outcome. The promise stays pending if no quit comes about.
    app.once('before-quit', () => resolve('quitting'))
    setImmediate(() => app.quit())
    return promise
  }

  return {
    getState: () => snapshot,
    async check() {
      if (!updatesEnabled) return { hasUpdate: false }
      // Calls made during a check share its promise. It is cleared once the check has ended, so
      // the next call asks the host again.
      checking ??= runCheck().finally(() => {
        checking = null
      })
      return checking
    },
    async install() {
      if (!platform.isPackaged || snapshot.phase !== 'downloaded') return 'not-ready'
      // Leaving 'downloaded' before the first await makes a second call during the install return
      // 'not-ready'.
      update({ phase: 'installing' })
      // A window that stays open ends the install before the instance lock is given up, so there
      // is no lock to take back on this path.
      if (platform.os === 'mac' && !(await options.closeMacWindows())) {
        fail(UPDATE_WINDOW_CLOSE_MESSAGE)
        reportFailure('window-close-failed', UPDATE_WINDOW_CLOSE_MESSAGE)
        return 'failed'
      }
      const outcome = await quitAndInstall()
      return outcome === 'quitting' ? outcome : keepRunning()
    },
  }
}
