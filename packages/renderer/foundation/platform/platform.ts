import {
  type DesktopDiagnosticsSlice,
  EMPTY_DESKTOP_DIAGNOSTICS_SLICE,
} from '#shared/diagnostic-feedback/desktop-slice'
import type { FeedbackTrigger } from '#shared/diagnostic-feedback/feedback-terms'
import type { AppTheme } from '#shared/identity/app-theme'
import type { DesktopBridge, DesktopEnv } from '#shared/ipc/desktop-bridge'
import type { HistoryGesture, SystemSuspendEvent } from '#shared/ipc/system'
import type { UpdaterSnapshot } from '#shared/ipc/updater'
import type { WindowOpenSpec } from '#shared/ipc/windows'
import { appEnv } from '../env/app-env'
import { createBrowserAuth } from './browser-session/browser-auth'
import { createBrowserWindows } from './browser-windows'
import { getClientId } from './client-id'
import { getDesktopBridge } from './desktop-bridge'
import { unwrapIpcResult, unwrapIpcResultOr } from './ipc-result'
import { createDesktopAuth } from './platform-auth'
import { createScreenWakeLock } from './screen-wake-lock'

/** Where the page runs; the same record for its whole life. */
export interface PlatformEnv extends Partial<Omit<DesktopEnv, 'target'>> {
  readonly target: 'desktop' | 'web'
  readonly os: DesktopEnv['os']
  readonly version: string
  readonly updatesEnabled: boolean
  readonly material: DesktopEnv['material']
}

/** The core's operations, for code that also runs without a core: there each has a harmless default. */
export type Platform = ReturnType<typeof createPlatform>

export interface PlatformWindows {
  /** Resolves to the new window's id. */
  open(spec: WindowOpenSpec): Promise<string>
  close(id: string): Promise<void>
  /** Without an id it brings this page's own window to the front. */
  focus(id?: string): Promise<void>
  navigate(id: string, route: string): Promise<void>
  list(): Promise<{ id: string; title: string }[]>
}

export function createPlatform(bridge: DesktopBridge | null, clientId = getClientId) {
  return {
    env: readEnv(bridge),

    auth: bridge === null ? createBrowserAuth() : createDesktopAuth(bridge, clientId),

    windows: bridge === null ? createBrowserWindows() : createDesktopWindows(bridge),

    updater: {
      async getState(): Promise<UpdaterSnapshot> {
        return bridge === null
          ? { updatesEnabled: false, phase: 'idle' }
          : unwrapIpcResult(await bridge.updater.getState())
      },
      async check(): Promise<{ hasUpdate: boolean }> {
        return bridge === null ? { hasUpdate: false } : unwrapIpcResult(await bridge.updater.check())
      },
      async install(): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.updater.install())
      },
      onState: (listener: (snapshot: UpdaterSnapshot) => void) => bridge?.updater.onState(listener) ?? (() => {}),
    },

    system: {
      async openExternal(url: string): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.system.openExternal(url))
      },
      onHistoryGesture(listener: (gesture: HistoryGesture) => void): () => void {
        return bridge?.system.onHistoryGesture(listener) ?? (() => {})
      },
      async setNativeTheme(theme: AppTheme): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.theme.set(theme))
      },
      /** The machine is going to sleep, or the screen was locked. */
      onSuspended: (listener: (event: SystemSuspendEvent) => void) =>
        bridge?.system.onSuspended(listener) ?? (() => {}),
      onResumed: (listener: (event: SystemSuspendEvent) => void) => bridge?.system.onResumed(listener) ?? (() => {}),
      /** In a browser only: the core is asked through `recordingCapture`. */
      setPreventSleep: bridge === null ? createScreenWakeLock().setPreventSleep : undefined,
    },

    diagnostics: {
      /** The core's part of a problem report. */
      collectDesktopDiagnostics: async (): Promise<DesktopDiagnosticsSlice> =>
        bridge === null ? EMPTY_DESKTOP_DIAGNOSTICS_SLICE : bridge.diagnostics.collectDesktopDiagnostics(),
      /** The user asked for the report's form in the menu bar. */
      onOpenDiagnosticFeedback: (listener: (trigger: FeedbackTrigger) => void) =>
        bridge?.diagnostics.onOpenDiagnosticFeedback(listener) ?? (() => {}),
    },
  }
}

function createDesktopWindows({ windows }: DesktopBridge): PlatformWindows {
  return {
    open: async (spec) => unwrapIpcResult(await windows.open(spec)),
    close: async (id) => unwrapIpcResult(await windows.close(id)),
    focus: async (id) => unwrapIpcResult(await windows.focus(id)),
    navigate: async (id, route) => unwrapIpcResult(await windows.navigate(id, route)),
    list: async () => unwrapIpcResultOr(await windows.list(), []),
  }
}

function readEnv(bridge: DesktopBridge | null): PlatformEnv {
  return {
    os: 'unknown',
    version: bridge === null ? appEnv.version : '0.0.0',
    flavor: 'stable',
    releaseChannel: 'stable',
    updatesEnabled: false,
    material: 'css',
    ...(bridge?.env ?? { apiBaseUrl: appEnv.apiUrl ?? ownOriginApi() }),
    target: bridge === null ? 'web' : 'desktop',
  }
}

/** Without a setting of its own, a deployment serves the API at the origin of its pages. */
function ownOriginApi(): string | undefined {
  return globalThis.window && `${window.location.origin}/tessaloom/api`
}

let platform: Platform | undefined

export function getPlatform(): Platform {
  platform ??= createPlatform(getDesktopBridge())
  return platform
}
