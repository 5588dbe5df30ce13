import { useRouter, useSearch } from '@tanstack/react-router'
import { resolveInternalRoute } from '#renderer/foundation/routing/internal-route'
import { persistAuthToken } from '#renderer/foundation/session/session'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import * as m from '#renderer/messages/sign-in'
import { toastApi } from '#renderer/ui/toast-api'
import type { SignInResult } from './auth-repo'

/** The last step of every sign-in: stores the token and navigates to the user's destination. */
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
