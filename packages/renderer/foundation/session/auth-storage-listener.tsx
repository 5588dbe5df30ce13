import { useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { TOKEN_STORAGE_KEY } from '../platform/token-mirror'
import { LANDING_ROUTE, resolveInternalRoute } from '../routing/internal-route'
import { isPublicRoute } from '../routing/public-routes'
import { followOtherWindow, subscribeAuthChange } from './session'

interface SignInSearch {
  readonly redirect?: string
  readonly isEnded?: true
}

/** Takes the page to the sign-in screen when its session ends, and to a new account that another window signed in. */
export function AuthStorageListener() {
  const router = useRouter()

  useEffect(() => {
    let isRedirecting = false

    async function showSignIn(isEnded: boolean): Promise<void> {
      if (isRedirecting || isPublicRoute(router.state.location.pathname)) return
      // A user who did not sign out on purpose returns to the same place.
      const search: SignInSearch = isEnded ? { redirect: router.state.location.href, isEnded } : {}
      isRedirecting = true
      try {
        // Nothing can be saved any more, so the page is not asked.
        await router.navigate({ to: '/auth', search, replace: true, ignoreBlocker: true })
      } finally {
        isRedirecting = false
      }
    }

    function onStorage({ key, oldValue, newValue }: StorageEvent): void {
      if (key !== TOKEN_STORAGE_KEY) return
      // Where the core does not answer, the next call of the backend finds out about the old token.
      const followed = followOtherWindow().catch(() => {})
      if (newValue === '') void showSignIn(true)
      // This window may know better why the session has ended.
      else if (newValue === null) void followed.then(() => showSignIn(false))
      else if (oldValue && oldValue !== newValue && !isPublicRoute(router.state.location.pathname)) {
        void router.navigate({ to: LANDING_ROUTE, replace: true, reloadDocument: true })
      }
    }

    window.addEventListener('storage', onStorage)
    const stopListening = subscribeAuthChange(({ isAuthenticated, reason }) => {
      if (isAuthenticated) {
        // Another window signed in while this one still asked for it.
        const { pathname, search } = router.state.location
        if (reason === 'other_window' && pathname === '/auth') {
          void router.navigate({ href: resolveInternalRoute(search.redirect), replace: true })
        }
        return
      }
      void showSignIn(reason === 'revoked')
    })
    return () => {
      window.removeEventListener('storage', onStorage)
      stopListening()
    }
  }, [router])

  return null
}
