import { IpcCancelledError } from '#main/ipc/ipc-error'
import type { IpcServer } from '#main/ipc/ipc-server'
import { platformChannels } from '#shared/ipc/channels'
import type { AuthStore } from './auth-store'
import type { OAuthLoopback } from './oauth-loopback'

const { auth, oauthLoopback } = platformChannels

export interface AuthIpcOptions {
  readonly ipc: IpcServer
  readonly authStore: AuthStore
  readonly loopback: OAuthLoopback
  focusMainWindow(): void
}

/** Answers who is signed in, and signs in and out. */
export function registerAuthIpcHandlers({ ipc, authStore, loopback, focusMainWindow }: AuthIpcOptions): void {
  ipc.createIpcHandler(auth.get, authStore.get)
  ipc.createIpcHandler(auth.set, async (token) => {
    if (token !== (await authStore.get())) await authStore.set(token)
  })
  ipc.createIpcHandler(auth.clear, async (expectedToken) => {
    const wasCurrent =
      expectedToken === null ? (await authStore.get()) === null : await authStore.clearIfMatches(expectedToken)
    if (!wasCurrent) throw new IpcCancelledError()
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
