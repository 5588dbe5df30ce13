import type { AuthClearKind } from '#shared/ipc/auth'
import { createListeners } from '#shared/state/listeners'
import { createExternalStore } from '../browser/external-store'
import { isCancelledOperation } from '../platform/ipc-result'
import type { PlatformAuth } from '../platform/platform-auth'

export interface AuthChange {
  readonly isAuthenticated: boolean
  readonly reason: 'sign_in' | 'manual_logout' | 'revoked' | 'other_window'
}

export interface Account {
  readonly token: string
  /** Known once the profile of the token has been read. */
  readonly accountId: string | null
  /** Raised by every change of the token. */
  readonly epoch: number
}

const NOBODY: Account = { token: '', accountId: null, epoch: 0 }

/** The page's one session. The token lives in memory here and where `auth` keeps it, nowhere else. */
export function createSession(auth: PlatformAuth) {
  const account = createExternalStore<Account>(NOBODY)
  const listeners = createListeners<[AuthChange]>()
  let firstRead: Promise<void> | undefined
  let expiringToken: string | undefined

  function adopt(token: string, reason?: AuthChange['reason']): void {
    if (token === account.get().token) return
    account.set({ token, accountId: null, epoch: account.get().epoch + 1 })
    if (reason !== undefined) listeners.emit({ isAuthenticated: token !== '', reason })
  }

  /** The result is used only if the token has not changed since the request. */
  async function readStoredToken(reason?: AuthChange['reason']): Promise<void> {
    const before = account.get()
    const token = (await auth.get()) ?? ''
    // The backend has refused the token here, too, even if another window was faster to clear it.
    const isRefused = token === '' && before.token === expiringToken
    if (account.get() === before) adopt(token, isRefused ? 'revoked' : reason)
  }

  async function prewarmAccessToken(): Promise<void> {
    firstRead ??= readStoredToken()
    try {
      await firstRead
    } catch (error) {
      // The next caller asks again.
      firstRead = undefined
      throw error
    }
  }

  async function clear(kind: AuthClearKind, reason: AuthChange['reason']): Promise<void> {
    await auth.clear(account.get().token || null, kind)
    adopt('', reason)
  }

  return {
    account,

    /** An empty string when nobody is signed in. */
    currentAccessToken: (): string => account.get().token,

    prewarmAccessToken,

    /** Waits for the core where it has not been asked yet. */
    async getAccessToken(): Promise<string> {
      await prewarmAccessToken()
      return account.get().token
    },

    /** Signs in. Resolves once the token is kept; before that nothing has changed. */
    async persistAuthToken(token: string): Promise<void> {
      const trimmed = token.trim()
      if (trimmed === '') throw new Error('The access token is blank')
      await auth.set(trimmed)
      firstRead = Promise.resolve()
      adopt(trimmed, 'sign_in')
    },

    /** Rejects as cancelled, with nothing changed, when a window could not be left. */
    signOutSession: (reason: 'manual_logout' | 'revoked') =>
      clear(reason === 'manual_logout' ? 'logout' : 'revoked', reason),

    /** Ends the session whose token the backend refused. Late refusals of an older token mean nothing. */
    async handleSessionExpired(token: string): Promise<void> {
      if (token === '' || token !== account.get().token || token === expiringToken) return
      expiringToken = token
      try {
        await clear('revoked', 'revoked')
      } catch (error) {
        // Cancelled: the core already has another token. If it cannot be read, the next refusal asks again.
        if (isCancelledOperation(error)) await readStoredToken('other_window').catch(() => {})
        // Any other failure leaves a useless token in the store, which the next start finds out about.
        else adopt('', 'revoked')
      } finally {
        expiringToken = undefined
      }
    },

    /** Another window signed in or out. */
    followOtherWindow: () => readStoredToken('other_window'),

    recordSessionAccount(token: string, uid: string): void {
      const accountId = `uid-${uid}`
      const current = account.get()
      if (token === '' || token !== current.token || accountId === current.accountId) return
      account.set({ ...current, accountId })
      // The core only needs it for the ring, and hears it again with the next profile.
      auth.setActiveUser(uid).catch(() => {})
    },

    subscribeAuthChange: listeners.add,
  }
}
