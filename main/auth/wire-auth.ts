import { safeStorage, session, shell } from 'electron'
import type { Core } from '#main/lib/core'
import type { AppLocaleStore } from '#main/preferences/choose-locale'
import type { Windows } from '#main/windows/wire-windows'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { registerAuthIpcHandlers } from './auth-ipc'
import { type AuthStore, createAuthStore } from './auth-store'
import { createKeychainLoader } from './keychain'
import { createOAuthLoopback } from './oauth-loopback'

export interface AuthOptions {
  readonly windows: Windows
  readonly locale: AppLocaleStore
  /** The web application beside the backend, which signs people in for the desktop. */
  readonly webOrigin: string | null
  readonly cellId: string
  /** The system has one keychain for all profiles. Another one than the user's must not replace the token in it. */
  readonly usesKeychain: boolean
}

export interface Auth {
  readonly store: AuthStore
  /** The token for background transfers: null while it is being replaced or cleared. */
  getSettledToken(): Promise<string | null>
  /** Calls the listener before and after each change of the token, so that transfers under the old one stop. */
  onTokenMutation(invalidate: () => void): void
  /** Runs the hook with the token just before a sign-out clears it. The hook handles its own failures. */
  onBeforeAuthClear(hook: (token: string) => Promise<void>): void
  /** Reads the keychain while the first page loads, since its first question is who is signed in. */
  preloadToken(): void
}

export function wireAuth({ userData, log, ipc }: Core, options: AuthOptions): Auth {
  const { windows, locale, webOrigin, cellId, usesKeychain } = options
  const invalidators: (() => void)[] = []
  const clearHooks: ((token: string) => Promise<void>)[] = []
  let authChanges = 0

  function invalidateTransfers(): void {
    for (const invalidate of invalidators) invalidate()
  }

  async function changeAuth<Result>(change: () => Promise<Result>): Promise<Result> {
    authChanges += 1
    try {
      invalidateTransfers()
      return await change()
    } finally {
      authChanges -= 1
      invalidateTransfers()
    }
  }

  const store = createAuthStore({
    directory: userData,
    log,
    safeStorage,
    loadKeychain: usesKeychain
      ? createKeychainLoader({
          service: desktopIdentity.keychainService,
          account: desktopIdentity.keychainAccount,
          log,
        })
      : async () => null,
    aroundTokenMutation: changeAuth,
  })
  registerAuthIpcHandlers({
    ipc,
    authStore: store,
    loopback: createOAuthLoopback({
      webOrigin,
      cellId,
      log,
      getLocale: () => locale.getSnapshot().locale,
      openExternal: (url) => shell.openExternal(url),
    }),
    contentWindows: windows.manager.contentWindows,
    async onBeforeAuthClear(token) {
      for (const hook of clearHooks) await hook(token)
    },
    async clearPageCache() {
      try {
        await session.defaultSession.clearCache()
      } catch (error) {
        log.error('auth', 'Cached replies could not be deleted', { error: String(error) })
      }
    },
    focusMainWindow: windows.showMainWindow,
  })

  return {
    store,
    getSettledToken: async () => (authChanges > 0 ? null : store.get()),
    onTokenMutation: (invalidate) => void invalidators.push(invalidate),
    onBeforeAuthClear: (hook) => void clearHooks.push(hook),
    // The page's own request reports a failure.
    preloadToken: () => void store.get().catch(() => {}),
  }
}
