import { accessTokenDigest } from '#shared/account/access-token-digest'
import { IpcRequestError } from '../ipc-result'
import type { PlatformAuth } from '../platform-auth'
import { mirrorSessionEnd, mirrorToken, readTokenDigest } from '../token-mirror'
import { keepTokenDuringReloads, takeKeptToken } from './reload-keeper'
import { askForToken, type HeldToken, holdToken } from './token-holder'

let confirmSignOut = async () => true

/** The check saves or asks, and answers false when the user stays. */
export function setSignOutCheck(check: () => Promise<boolean>): void {
  confirmSignOut = check
}

function cancelled(message: string): IpcRequestError {
  return new IpcRequestError({ code: 'OPERATION_CANCELLED', message, retryable: false })
}

/** Asks the tabs and the worker at once: a tab that hangs would hold up every reload. */
function findToken(digest: string): Promise<string | null> {
  async function expectToken(question: Promise<string | null>): Promise<string> {
    const token = await question
    if (token === null || accessTokenDigest(token) !== digest) throw new Error('This one does not have the token')
    return token
  }
  return Promise.any([askForToken(digest), takeKeptToken()].map(expectToken)).catch(() => null)
}

/**
 * The session of a page without a core. Its token is never stored: the open tabs have it in memory and tell it to new
 * ones, and a service worker has it while a tab reloads. The stored digest says which token is the current one.
 */
export function createBrowserAuth(): PlatformAuth {
  let current: HeldToken | null = null
  let isKeeping = false

  function drop(): void {
    current?.letGo()
    current = null
  }

  return {
    async get() {
      const digest = readTokenDigest()
      if (current !== null && accessTokenDigest(current.token) === digest) return current.token
      drop()
      const token = digest && (await findToken(digest))
      // Meanwhile somebody may have signed in here.
      if (token && digest === readTokenDigest()) {
        drop()
        current = holdToken(token)
      }
      // Only now, because a new version of the worker would not know what the old one keeps.
      if (!isKeeping) keepTokenDuringReloads(() => current?.token)
      isKeeping = true
      return token
    },

    async set(token) {
      const next = holdToken(token)
      // The other tabs ask as soon as they see the digest.
      await next.isKnown
      drop()
      current = next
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
      mirrorSessionEnd(kind)
    },
  }
}
