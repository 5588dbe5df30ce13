import { useRouter, useSearch } from '@tanstack/react-router'
import { resolveInternalRoute } from '../../foundation/routing/internal-route'
import { persistAuthToken } from '../../foundation/session/session'
import { reportRendererError } from '../../foundation/telemetry/renderer-reporter'
import * as m from '../../messages/sign-in'
import { toastApi } from '../../ui/toast-api'
import type { SignInResult } from './auth-repo'

/** The end of every way to sign in: the token is kept, and the user goes on to where they wanted to be. */
export function useFinishSignIn(): (result: SignInResult) => Promise<void> {
  const router = useRouter()
  const { redirect } = useSearch({ strict: false })

  return async ({ token }) => {
    try {
      await persistAuthToken(token)
      await router.navigate({ href: resolveInternalRoute(redirect), replace: true })
      toastApi.success(m.signInDone())
    } catch (error) {
      reportRendererError(error, 'auth', { scope: 'sign-in' })
      toastApi.error(m.signInNotSaved())
    }
  }
}
