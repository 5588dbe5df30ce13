/*
 * Connects the permission center to the system, the pages and the access window. The readings from
 * `createPermissionOs` feed the center, and requests from the center and from the media handler
 * both go through `system.request`. Creation installs the handlers and registers the IPC channels,
 * but asks for no full reading itself; that starts with `follow()`, which also keeps the state
 * current afterwards.
 */
import { app, BrowserWindow, type Session, type Shell, systemPreferences } from 'electron'
import * as reporter from '#main/diagnostics/desktop-reporter'
import type { MainLogger } from '#main/diagnostics/logger'
import { installWindowWatchdogs } from '#main/diagnostics/watchdogs'
import type { LabsFeaturesStore } from '#main/identity/labs-features'
import type { IpcServer } from '#main/ipc/ipc-server'
import type { Broadcast } from '#main/ipc/push'
import type { SenderPolicy } from '#main/ipc/trusted-sender'
import type { HostPlatform } from '#main/lib/host-platform'
import type { HelperLookup } from '#main/native-helpers/helper-lookup'
import { createPermissionAccessWindow, type PermissionAccessWindow } from '#main/permission/access-window'
import { subscribeAccessibilityNotice } from '#main/permission/accessibility-notice'
import { createPermissionCenter, type PermissionCenter } from '#main/permission/center'
import { openPermissionPane } from '#main/permission/deep-links'
import { registerPermissionAccessIpcHandler, registerPermissionIpcHandlers } from '#main/permission/ipc-handlers'
import { installMediaPermissionHandler } from '#main/permission/media-permission-handler'
import { runNativeRead } from '#main/permission/native-reading'
import { createPermissionOs } from '#main/permission/readings'
import type { VoiceInputHelperName } from '#main/permission/registry'
import { platformChannels } from '#shared/ipc/channels'
import type { PermissionVerdict } from '#shared/permission-domain/grant'
import type { PermissionKey } from '#shared/permission-domain/registry'

export interface DesktopPermissionOptions {
  readonly platform: HostPlatform
  readonly baseUrl: string
  readonly pageOrigins: readonly string[]
  readonly bridgePath: string
  readonly session: Session
  readonly shell: Pick<Shell, 'openExternal'>
  readonly log: MainLogger
  readonly ipc: IpcServer
  readonly senders: SenderPolicy
  readonly broadcast: Broadcast
  readonly helpers: Pick<HelperLookup, 'resolveDarwinHelperBinaryPath'>
  readonly labsFeatures: LabsFeaturesStore
  /**
   * This callback and `requestSystemAudio` are handed on to `createPermissionOs`; nothing here
   * calls them directly.
   */
  restartHelpers(names: readonly VoiceInputHelperName[]): void
  requestSystemAudio(): Promise<PermissionVerdict>
}

export interface DesktopPermissions {
  readonly center: PermissionCenter
  readonly permissionAccessWindow: PermissionAccessWindow
  /** Reads the permissions, and reads them again whenever the user may have changed them. Each reading holds the core up. */
  follow(): void
}

/** Builds what reads, asks for and shows the permissions. */
export function createDesktopPermissionCenter(options: DesktopPermissionOptions): DesktopPermissions {
  const { platform, session, log, ipc, senders, broadcast, labsFeatures } = options

  const system = createPermissionOs({
    platform,
    systemPreferences,
    // The helper path is looked up at each native read, not once at creation.
    runNativeRead: () => runNativeRead(options.helpers.resolveDarwinHelperBinaryPath('macos-permission-helper')),
    onNativeFailure: (reason) =>
      reporter.reportDesktopWarning(`permission helper degraded: ${reason}`, {
        kind: 'permission',
        key: [reason],
        tags: { permission_degradation: reason },
      }),
    // A disagreement between the two readings is only logged, while a degraded helper is also
    // reported as a warning.
    noteStaleAccessibility: () =>
      log.warn('permission', 'accessibility reading disagreement: in-process says false, a fresh pid says granted'),
    // Reads the snapshot at each call, so a changed labs setting counts from the next reading on;
    // `follow()` starts that reading when the setting changes.
    isRingEnabled: () => labsFeatures.getSnapshot().ring,
    restartHelpers: options.restartHelpers,
    requestSystemAudio: options.requestSystemAudio,
  })
  // Callers get no result: when the system refuses to open the address, the rejection ends here as
  // a warning instead of becoming an unhandled one.
  const openExternal = (url: string) => {
    options.shell.openExternal(url).catch((error) => {
      log.warn('permission', 'the system did not open its settings', { error: String(error) })
    })
  }
  // The center and the IPC handlers share this function, so both routes to a settings pane use the
  // same system name and the same failure handling.
  const openPane = (key: PermissionKey) => openPermissionPane(key, { os: platform.os, log, openExternal })
  const center = createPermissionCenter({
    read: system.read,
    readAll: system.readAll,
    requestFromOs: system.request,
    sendDeepLink: openPane,
    // A grant outcome leaves a breadcrumb, which gives later reports their context, and sends no
    // report of its own.
    noteGrantOutcome: (key, outcome) =>
      reporter.addDesktopBreadcrumb({
        category: 'permission',
        message: 'grant',
        level: 'info',
        data: { key, outcome },
      }),
  })
  // The handler gets the center's `refresh` beside `system.request`, since a request made through
  // it does not pass through the center. The center must therefore exist first.
  installMediaPermissionHandler({
    session,
    senders,
    pageOrigins: options.pageOrigins,
    log,
    request: system.request,
    refresh: center.refresh,
  })
  // This subscription starts at creation, so it does not depend on `follow()`.
  subscribeAccessibilityNotice(platform.os, systemPreferences, center.refresh)

  const permissionAccessWindow = createPermissionAccessWindow({
    baseUrl: options.baseUrl,
    bridgePath: options.bridgePath,
    platform,
    senders,
    createWindow: (windowOptions) => new BrowserWindow(windowOptions),
    // On macOS, `steal` brings the application forward even while another one is active.
    activateApp: () => app.focus({ steal: true }),
    watchWindow: (window) => installWindowWatchdogs(window, 'permission-access', reporter),
    // The exit goes out by broadcast, so a page can learn of it without having asked.
    onExit: (exit) => broadcast(platformChannels.permissionAccess.exit, exit),
  })

  registerPermissionIpcHandlers({ ipc, center, broadcast, openPane })
  registerPermissionAccessIpcHandler(ipc, permissionAccessWindow)
  return {
    center,
    permissionAccessWindow,
    // Call this once: each call adds another focus listener, and nothing here removes one.
    // `refreshAll` is passed bare, so it must work without `this` and put up with the event
    // arguments.
    follow() {
      center.refreshAll()
      app.on('browser-window-focus', center.refreshAll)
      labsFeatures.subscribe(center.refreshAll)
    },
  }
}
