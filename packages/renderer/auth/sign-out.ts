import { isCancelledOperation } from '#renderer/foundation/platform/ipc-result'
import { currentAccessToken, signOutSession } from '#renderer/foundation/session/session'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { accountSignOutFailed } from '#renderer/messages/account'
import { toastApi } from '#renderer/ui/toast-api'
import { authRepo } from './auth-repo'

/** Signs out on this machine, in every window, and then tells the backend to forget the token. */
export async function signOut(): Promise<void> {
  const token = currentAccessToken()
  try {
    await signOutSession('manual_logout')
  } catch (error) {
    // The user chose to stay in a window, so they stay signed in.
    if (isCancelledOperation(error)) return
    reportRendererError(error, 'auth', { scope: 'sign-out' })
    toastApi.error(accountSignOutFailed())
    return
  }
  // Sign-out does not depend on the network; a token that nobody holds is harmless.
  authRepo.logout(token).catch(() => {})
}
