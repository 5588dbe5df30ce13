import type { AuthClearKind } from '#shared/ipc/auth'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { unwrapIpcResult } from './ipc-result'
import { mirrorSessionEnd, mirrorToken } from './token-mirror'

export interface PlatformAuth {
  /** The current token; null when nobody is signed in. */
  get(): Promise<string | null>
  /** Resolves once the token is kept. */
  set(token: string): Promise<void>
  setActiveUser(userId: string | null): Promise<void>
  /** Cancelled when another token than the expected one is in use. */
  clear(expectedToken: string | null, kind: AuthClearKind): Promise<void>
}

/** The core keeps the token. It learns the client id with it, for its own calls of the backend. */
export function createDesktopAuth({ auth }: Pick<DesktopBridge, 'auth'>, clientId: () => string): PlatformAuth {
  return {
    async get() {
      const [reply, synced] = await Promise.all([auth.get(), auth.syncClientId(clientId())])
      unwrapIpcResult(synced)
      const token = unwrapIpcResult(reply)
      mirrorToken(token)
      return token
    },
    async set(token) {
      const replies = await Promise.all([auth.set(token), auth.syncClientId(clientId())])
      replies.forEach(unwrapIpcResult)
      mirrorToken(token)
    },
    async setActiveUser(userId) {
      unwrapIpcResult(await auth.setActiveUser(userId))
    },
    async clear(expectedToken, kind) {
      unwrapIpcResult(await auth.clear(expectedToken, kind))
      mirrorSessionEnd(kind)
    },
  }
}
