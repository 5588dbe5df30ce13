import { app, BrowserWindow, type Session, type Shell, systemPreferences } from 'electron'
import { platformChannels } from '#shared/ipc/channels'
import type { PermissionVerdict } from '#shared/permission-domain/grant'
import type { PermissionKey } from '#shared/permission-domain/registry'
import * as reporter from '../diagnostics/desktop-reporter'
import type { MainLogger } from '../diagnostics/logger'
import { installWindowWatchdogs } from '../diagnostics/watchdogs'
import type { LabsFeaturesStore } from '../identity/labs-features'
import type { IpcServer } from '../ipc/ipc-server'
import type { Broadcast } from '../ipc/push'
import type { SenderPolicy } from '../ipc/trusted-sender'
import type { HostPlatform } from '../lib/host-platform'
import type { HelperLookup } from '../native-helpers/helper-lookup'
import { createPermissionAccessWindow, type PermissionAccessWindow } from '../permission/access-window'
import { subscribeAccessibilityNotice } from '../permission/accessibility-notice'
import { createPermissionCenter, type PermissionCenter } from '../permission/center'
import { openPermissionPane } from '../permission/deep-links'
import { registerPermissionAccessIpcHandler, registerPermissionIpcHandlers } from '../permission/ipc-handlers'
import { installMediaPermissionHandler } from '../permission/media-permission-handler'
import { runNativeRead } from '../permission/native-reading'
import { createPermissionOs } from '../permission/readings'
import type { VoiceInputHelperName } from '../permission/registry'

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
    runNativeRead: () => runNativeRead(options.helpers.resolveDarwinHelperBinaryPath('macos-permission-helper')),
    onNativeFailure: (reason) =>
      reporter.reportDesktopWarning(`permission helper degraded: ${reason}`, {
        kind: 'permission',
        key: [reason],
        tags: { permission_degradation: reason },
      }),
    noteStaleAccessibility: () =>
      log.warn('permission', 'accessibility reading disagreement: in-process says false, a fresh pid says granted'),
    isRingEnabled: () => labsFeatures.getSnapshot().ring,
    restartHelpers: options.restartHelpers,
    requestSystemAudio: options.requestSystemAudio,
  })
  const openExternal = (url: string) => {
    options.shell.openExternal(url).catch((error) => {
      log.warn('permission', 'the system did not open its settings', { error: String(error) })
    })
  }
  const openPane = (key: PermissionKey) => openPermissionPane(key, { os: platform.os, log, openExternal })
  const center = createPermissionCenter({
    read: system.read,
    readAll: system.readAll,
    requestFromOs: system.request,
    sendDeepLink: openPane,
    noteGrantOutcome: (key, outcome) =>
      reporter.addDesktopBreadcrumb({
        category: 'permission',
        message: 'grant',
        level: 'info',
        data: { key, outcome },
      }),
  })
  installMediaPermissionHandler({
    session,
    senders,
    pageOrigins: options.pageOrigins,
    log,
    request: system.request,
    refresh: center.refresh,
  })
  subscribeAccessibilityNotice(platform.os, systemPreferences, center.refresh)

  const permissionAccessWindow = createPermissionAccessWindow({
    baseUrl: options.baseUrl,
    bridgePath: options.bridgePath,
    platform,
    senders,
    createWindow: (windowOptions) => new BrowserWindow(windowOptions),
    activateApp: () => app.focus({ steal: true }),
    watchWindow: (window) => installWindowWatchdogs(window, 'permission-access', reporter),
    onExit: (exit) => broadcast(platformChannels.permissionAccess.exit, exit),
  })

  registerPermissionIpcHandlers({ ipc, center, broadcast, openPane })
  registerPermissionAccessIpcHandler(ipc, permissionAccessWindow)
  return {
    center,
    permissionAccessWindow,
    follow() {
      center.refreshAll()
      app.on('browser-window-focus', center.refreshAll)
      labsFeatures.subscribe(center.refreshAll)
    },
  }
}
