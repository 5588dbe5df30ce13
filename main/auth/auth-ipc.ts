import { IpcCancelledError } from '#main/ipc/ipc-error'
import type { IpcServer } from '#main/ipc/ipc-server'
import { changeIdentity, type LeaveStep } from '#main/windows/content-windows/content-window-controller'
import type { AuthClearKind } from '#shared/ipc/auth'
import { platformChannels } from '#shared/ipc/channels'
import type { AuthStore } from './auth-store'
import type { OAuthLoopback } from './oauth-loopback'

const { auth, oauthLoopback } = platformChannels

export interface AuthIpcOptions {
  readonly ipc: IpcServer
  readonly authStore: AuthStore
  readonly loopback: OAuthLoopback
  readonly contentWindows: LeaveStep
  /** Runs with the token just before it is cleared. */
  onBeforeAuthClear(token: string): Promise<void>
  /** Deletes the backend's replies that the pages' browser has cached. Never rejects. */
  clearPageCache(): Promise<void>
  focusMainWindow(): void
}

/** Handles requests to read the session, sign in and sign out. */
export function registerAuthIpcHandlers(options: AuthIpcOptions): void {
  const { ipc, authStore, loopback, contentWindows, onBeforeAuthClear, clearPageCache, focusMainWindow } = options

  async function assertCurrent(token: string | null): Promise<void> {
    if ((await authStore.get()) !== token) throw new IpcCancelledError()
  }

  async function clearToken(token: string, kind: AuthClearKind): Promise<void> {
    await onBeforeAuthClear(token)
    if (!(await authStore.clearIfMatches(token, kind))) throw new IpcCancelledError()
    await clearPageCache()
  }

  ipc.createIpcHandler(auth.get, authStore.get)
  ipc.createIpcHandler(auth.set, async (token) => {
    if (token !== (await authStore.get())) await changeIdentity(contentWindows, () => authStore.set(token))
  })
  ipc.createIpcHandler(auth.clear, async (token, kind) => {
    await assertCurrent(token)
    if (token === null) return
    if (kind === 'revoked') {
      // Nothing can be saved with a revoked token, so no page is asked.
      await clearToken(token, kind)
      contentWindows.reset()
      return
    }
    await changeIdentity(contentWindows, async () => {
      // Another window may have signed in while the user was reading a question.
      await assertCurrent(token)
      await clearToken(token, kind)
    })
  })
  ipc.createIpcHandler(auth.syncClientId, authStore.setClientId)
  ipc.createIpcHandler(auth.setActiveUser, authStore.setActiveUser)
  ipc.createIpcHandler(oauthLoopback.begin, async (provider) => {
    const result = await loopback.begin(provider)
    focusMainWindow()
    return result
  })
  ipc.createIpcHandler(oauthLoopback.cancel, loopback.cancel)
}
