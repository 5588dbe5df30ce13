import type { AppTheme } from '#shared/identity/app-theme'
import type { AuthClearKind } from '#shared/ipc/auth'
import type { DesktopBridge, DesktopEnv } from '#shared/ipc/desktop-bridge'
import type { HistoryGesture, SystemSuspendEvent } from '#shared/ipc/system'
import type { WindowOpenSpec } from '#shared/ipc/windows'
import { getClientId } from './client-id'
import { getDesktopBridge } from './desktop-bridge'
import { unwrapIpcResult, unwrapIpcResultOr } from './ipc-result'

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

export function createPlatform(bridge: DesktopBridge | null, clientId = getClientId) {
  return {
    env: readEnv(bridge),

    auth: {
      /** The stored token. The core learns the client id with it, for its own calls of the backend. */
      async get(): Promise<string | null> {
        if (bridge === null) return null
        const [token, synced] = await Promise.all([bridge.auth.get(), bridge.auth.syncClientId(clientId())])
        unwrapIpcResult(synced)
        return unwrapIpcResult(token)
      },
      async set(token: string): Promise<void> {
        if (bridge === null) return
        const replies = await Promise.all([bridge.auth.set(token), bridge.auth.syncClientId(clientId())])
        replies.forEach(unwrapIpcResult)
      },
      async setActiveUser(userId: string | null): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.auth.setActiveUser(userId))
      },
      /** Cancelled by the core when it holds another token than the expected one. */
      async clear(expectedToken: string | null, kind: AuthClearKind): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.auth.clear(expectedToken, kind))
      },
    },

    windows: {
      async open(spec: WindowOpenSpec): Promise<string> {
        return bridge === null ? 'unknown' : unwrapIpcResult(await bridge.windows.open(spec))
      },
      async close(id: string): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.windows.close(id))
      },
      /** Without an id it brings this page's own window to the front. */
      async focus(id?: string): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.windows.focus(id))
      },
      async navigate(id: string, route: string): Promise<void> {
        if (bridge !== null) unwrapIpcResult(await bridge.windows.navigate(id, route))
      },
      async list(): Promise<{ id: string; title: string }[]> {
        return bridge === null ? [] : unwrapIpcResultOr(await bridge.windows.list(), [])
      },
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
    },
  }
}

function readEnv(bridge: DesktopBridge | null): PlatformEnv {
  return {
    os: 'unknown',
    version: '0.0.0',
    flavor: 'stable',
    releaseChannel: 'stable',
    updatesEnabled: false,
    material: 'css',
    ...bridge?.env,
    target: bridge === null ? 'web' : 'desktop',
  }
}

let platform: Platform | undefined

export function getPlatform(): Platform {
  platform ??= createPlatform(getDesktopBridge())
  return platform
}
