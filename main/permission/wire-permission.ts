/*
 * Builds the permission services from the core and connects them. Readings and requests come from
 * `createPermissionOs`; the center keeps the resulting snapshot, and the IPC handlers pass it on.
 * Media requests of pages go to the system directly but refresh the center afterwards. Full
 * refreshes are wired to events at the end, because the center does not poll by itself.
 */
import { app, BrowserWindow, session, shell, systemPreferences } from 'electron'
import { installWindowWatchdogs } from '#main/diagnostics/watchdogs'
import type { Core } from '#main/lib/core'
import type { LabsFeaturesStore } from '#main/preferences/labs-features'
import { platformChannels } from '#shared/ipc/channels'
import type { PermissionVerdict } from '#shared/permission-domain/grant'
import type { PermissionKey } from '#shared/permission-domain/registry'
import { createPermissionAccessWindow, type PermissionAccessWindow } from './access-window'
import { subscribeAccessibilityNotice } from './accessibility-notice'
import { createPermissionCenter, type PermissionCenter } from './center'
import { openPermissionPane } from './deep-links'
import { registerPermissionAccessIpcHandler, registerPermissionIpcHandlers } from './ipc-handlers'
import { installMediaPermissionHandler } from './media-permission-handler'
import { runNativeRead } from './native-reading'
import { createPermissionOs } from './readings'
import type { VoiceInputHelperName } from './registry'

export interface PermissionOptions {
  readonly labsFeatures: LabsFeaturesStore
  requestSystemAudio(): Promise<PermissionVerdict>
}

type HelperRestartListener = (names: readonly VoiceInputHelperName[]) => void

export interface DesktopPermissions {
  readonly center: PermissionCenter
  readonly permissionAccessWindow: PermissionAccessWindow
  /** Calls the listener with the helper programs that only notice a new permission after a restart. */
  onHelperRestart(listener: HelperRestartListener): void
}

/** The programs that two of the permissions are for. */
const HELPERS: Readonly<Partial<Record<PermissionKey, string>>> = {
  accessibility: 'macos-fn-listener',
  systemAudio: 'macos-system-audio',
}

/** Builds the services that read, request and show permissions. */
export function wirePermission(
  core: Core,
  { labsFeatures, requestSystemAudio }: PermissionOptions,
): DesktopPermissions {
  const { platform, log, reporter, ipc, senders, broadcast } = core
  // Filled through `onHelperRestart` after this function has returned. A restart asked for before
  // that reaches nobody.
  const restartListeners: HelperRestartListener[] = []

  const helperPath = () => core.helpers.resolveDarwinHelperBinaryPath('macos-permission-helper')
  const system = createPermissionOs({
    platform,
    systemPreferences,
    // The path is resolved anew for each run. A null path becomes the failure `helper-missing`
    // without starting a process.
    runNativeRead: () => runNativeRead(helperPath()),
    onNativeFailure: (reason) =>
      reporter.reportDesktopWarning(`permission helper degraded: ${reason}`, {
        kind: 'permission',
        key: [reason],
        tags: { permission_degradation: reason },
      }),
    noteStaleAccessibility: () =>
      log.warn('permission', 'accessibility reading disagreement: in-process says false, a fresh pid says granted'),
    // A permission without an entry in `HELPERS`, such as the microphone, always has a use. For
    // accessibility, a helper that is not offered makes the reading `unsupported`, whatever the
    // system says.
    hasUse(key) {
      const helper = HELPERS[key]
      return helper === undefined || core.helpers.isOffered(helper)
    },
    // Looked up at each reading, so switching the ring on or off takes effect at the next refresh
    // without rebuilding anything.
    isRingEnabled: () => labsFeatures.getSnapshot().ring,
    restartHelpers: (names) => {
      for (const listener of restartListeners) listener(names)
    },
    requestSystemAudio,
  })
  // Shared by two callers that treat failure differently: the IPC handler returns the promise to
  // its caller, while the center's deep link has nobody waiting for it.
  const openPane = (key: PermissionKey) =>
    openPermissionPane(key, { os: platform.os, log, openExternal: (url) => shell.openExternal(url) })
  const center = createPermissionCenter({
    read: system.read,
    readAll: system.readAll,
    requestFromOs: system.request,
    // The center calls this without awaiting it, so a rejection has to be caught here or it would
    // stay unhandled. The grant flow goes on either way.
    sendDeepLink(key) {
      openPane(key).catch((error) => {
        log.warn('permission', 'the system did not open its settings', { error: String(error) })
      })
    },
    // Runs once per grant flow, after the deep link was sent. Callers that joined a running flow
    // add no breadcrumb of their own.
    noteGrantOutcome: (key, outcome) =>
      reporter.addDesktopBreadcrumb({
        category: 'permission',
        message: 'grant',
        level: 'info',
        data: { key, outcome },
      }),
  })
  // `request` bypasses the center's grant flow, so a page that asks for a device never opens the
  // system settings. `refresh` goes through the center, so that the answer reaches the snapshot
  // and its subscribers.
  installMediaPermissionHandler({
    session: session.defaultSession,
    senders,
    pageOrigins: core.pageOrigins,
    log,
    request: system.request,
    refresh: center.refresh,
  })
  subscribeAccessibilityNotice(platform.os, systemPreferences, center.refreshAll)

  const permissionAccessWindow = createPermissionAccessWindow({
    baseUrl: core.baseUrl,
    bridgePath: core.bridgePath,
    platform,
    senders,
    createWindow: (windowOptions) => new BrowserWindow(windowOptions),
    activateApp: () => app.focus({ steal: true }),
    watchWindow: (window) => installWindowWatchdogs(window, 'permission-access', reporter),
    onExit: (exit) => broadcast(platformChannels.permissionAccess.exit, exit),
  })

  registerPermissionIpcHandlers({ ipc, center, broadcast, openPane })
  registerPermissionAccessIpcHandler(ipc, permissionAccessWindow)
  // The first full reading may start the native helper, so it is put off to this callback. Until a
  // refresh or a request for the snapshot, the center holds its initial unreadable one.
  core.afterFirstFrame('permission', () => {
    center.refreshAll()
    // The user can change a permission in the system settings while the application is in the
    // background, so it is read again when a window gets the focus.
    app.on('browser-window-focus', center.refreshAll)
    // The ring switch decides whether Bluetooth is read at all or reported as `unsupported`.
    labsFeatures.subscribe(center.refreshAll)
  })
  // Listeners are only added, never removed, so each should be registered once. `void` drops the
  // new length that `push` returns.
  return { center, permissionAccessWindow, onHelperRestart: (listener) => void restartListeners.push(listener) }
}
