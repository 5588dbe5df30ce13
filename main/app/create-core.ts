/*
 * Assembles the core object that the features are wired with: the IPC server, the broadcast, the
 * helper lookup, paths and origins, joined with the lifecycle methods passed in. One sender policy
 * goes both into the IPC server and onto the core. Faults of the IPC server reach the reporter
 * through `reportFault`.
 */
import path from 'node:path'
import { app, BrowserWindow, ipcMain } from 'electron'
import { desktopReporter as reporter } from '#main/diagnostics/desktop-reporter'
import { logMain as log } from '#main/diagnostics/logger'
import { createIpcServer, type IpcFault } from '#main/ipc/ipc-server'
import { createBroadcast } from '#main/ipc/push'
import { createSenderPolicy } from '#main/ipc/trusted-sender'
import type { Core, Lifecycle } from '#main/lib/core'
import { createHelperLookup } from '#main/lib/helper-lookup'
import type { RunSettings } from '#main/lib/run-settings'
import { APP_PROTOCOL_ORIGIN } from '#shared/identity/app-protocol'

export interface CoreOptions {
  readonly settings: RunSettings
  readonly apiBaseUrl: string
  readonly lifecycle: Lifecycle
  readonly afterFirstFrame: Core['afterFirstFrame']
}

/**
 * Channel and code together form the dedup key: code `B` on channel `a` gives `ipc:a:B`, and a
 * second code on that channel counts separately.
 */
function reportFault(cause: unknown, { channel, error }: IpcFault): void {
  reporter.reportDesktopError(cause, {
    kind: 'ipc',
    key: [channel, error.code],
    tags: { ipc_channel: channel, error_code: error.code },
    extra: { retryable: error.retryable },
    dedupKey: `ipc:${channel}:${error.code}`,
  })
}

export function createCore({ settings, apiBaseUrl, lifecycle, afterFirstFrame }: CoreOptions): Core {
  const { platform, baseUrl } = settings
  const pageOrigins = [baseUrl, APP_PROTOCOL_ORIGIN]
  const senders = createSenderPolicy({ pageOrigins })
  // The spread copies own properties only, so lifecycle methods on a class prototype would be lost
  // here; the plain object from `createAppLifecycle` keeps them.
  return {
    ...lifecycle,
    platform,
    log,
    reporter,
    ipc: createIpcServer({ ipcMain, senders, log, reportFault }),
    senders,
    broadcast: createBroadcast(BrowserWindow.getAllWindows),
    helpers: createHelperLookup({ platform, appPath: app.getAppPath(), log }),
    userData: app.getPath('userData'),
    // Relative to the built core, out/main.
    assetsPath: path.join(__dirname, '../../assets'),
    bridgePath: path.join(__dirname, '../bridge/bridge.js'),
    baseUrl,
    pageOrigins,
    apiBaseUrl,
    afterFirstFrame,
  }
}
