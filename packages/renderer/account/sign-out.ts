import { authRepo } from '#renderer/auth/auth-repo'
import { isCancelledOperation } from '#renderer/foundation/platform/ipc-result'
import { currentAccessToken, signOutSession } from '#renderer/foundation/session/session'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { accountSignOutFailed } from '#renderer/messages/account'
import { toastApi } from '#renderer/ui/toast-api'

/** Signs out on this machine, in every window, and then tells the backend to forget the token. */
export async function signOut(): Promise<void> {
  const token = currentAccessToken()
  try {
    await signOutSession('manual_logout')
  } catch (error) {
    // A window was not to be left: the user stays signed in and has just said so.
    if (isCancelledOperation(error)) return
    reportRendererError(error, 'auth', { scope: 'sign-out' })
    toastApi.error(accountSignOutFailed())
    return
  }
  // Signed out is signed out, with or without the network; a token that nobody holds does no harm.
  authRepo.logout(token).catch(() => {})
}
