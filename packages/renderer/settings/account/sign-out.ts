import { isCancelledOperation } from '../../foundation/platform/ipc-result'
import { currentAccessToken, signOutSession } from '../../foundation/session/session'
import { reportRendererError } from '../../foundation/telemetry/renderer-reporter'
import { accountSignOutFailed } from '../../messages/account'
import { toastApi } from '../../ui/toast-api'
import { authRepo } from '../auth/auth-repo'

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
