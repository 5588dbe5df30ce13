import { accessTokenDigest } from '#shared/account/access-token-digest'
import { IpcRequestError } from '../ipc-result'
import type { PlatformAuth } from '../platform-auth'
import { mirrorToken, readTokenDigest } from '../token-mirror'
import { getTabId, startReloadKeeper, tellReloadKeeper } from './reload-keeper'
import { askForToken, holdToken } from './token-holder'

let confirmSignOut = async () => true

/** The check saves or asks, and answers false when the user stays. */
export function setSignOutCheck(check: () => Promise<boolean>): void {
  confirmSignOut = check
}

function cancelled(message: string): IpcRequestError {
  return new IpcRequestError({ code: 'OPERATION_CANCELLED', message, retryable: false })
}

/**
 * The session of a page without a core. Its token is never stored: the open tabs have it in memory and tell it to new
 * ones, and a worker keeps it while a tab reloads. The stored digest says which token is the current one.
 */
export function createBrowserAuth(): PlatformAuth {
  let current: { readonly token: string; readonly letGo: () => void } | null = null

  function hold(token: string): void {
    current?.letGo()
    current = { token, letGo: holdToken(token) }
    tellReloadKeeper({ tab: getTabId(), token })
  }

  function drop(): void {
    if (current === null) return
    current.letGo()
    tellReloadKeeper({ ended: current.token })
    current = null
  }

  return {
    async get() {
      const digest = readTokenDigest()
      if (current !== null && accessTokenDigest(current.token) === digest) return current.token
      drop()
      const token = digest && (await askForToken(digest, getTabId()))
      if (token) hold(token)
      // Whoever signs in next may reload the page at once.
      else startReloadKeeper()
      return token
    },

    async set(token) {
      hold(token)
      mirrorToken(token)
    },

    async setActiveUser() {},

    async clear(expectedToken, kind) {
      if (kind === 'logout' && !(await confirmSignOut())) throw cancelled('The user stays')
      const digest = readTokenDigest()
      if (expectedToken !== null && digest !== null && digest !== accessTokenDigest(expectedToken)) {
        // Another tab has signed in again since: its session is not this one's to end.
        throw cancelled('Another token is in use')
      }
      drop()
      mirrorToken(null)
    },
  }
}
