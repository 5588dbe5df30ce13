import { appEnv, type IdentityProvider } from '#renderer/foundation/env/app-env'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { getIdentityService, type ProviderRequest } from './identity-service'

const REQUESTS: Readonly<Record<IdentityProvider, ProviderRequest>> = {
  google: {
    providerId: 'google.com',
    scopes: ['email', 'profile'],
    customParameters: { client_id: appEnv.googleClientId ?? '' },
  },
  apple: { providerId: 'apple.com', scopes: ['email', 'name'] },
  microsoft: {
    providerId: 'microsoft.com',
    scopes: ['email', 'profile'],
    customParameters: { prompt: 'select_account' },
  },
}

export const SIGN_IN_IN_PROGRESS = 'Another sign-in is in progress'

/** What the service answers when two popups collide. */
const COLLISION = /pending promise was never set/i

let running: { readonly provider: IdentityProvider; readonly token: Promise<string> } | null = null

/** A browser needs the keys of the build for it; Google has one of its own. */
export function listOfferedProviders(): readonly IdentityProvider[] {
  if (getDesktopBridge() !== null) return appEnv.identityProviders
  if (getIdentityService() === null) return []
  return appEnv.identityProviders.filter((provider) => provider !== 'google' || appEnv.googleClientId !== undefined)
}

/** The provider's proof of who the user is. */
export async function requestIdentityToken(
  provider: IdentityProvider,
  service = getIdentityService(),
): Promise<string> {
  const bridge = getDesktopBridge()
  // The user signs in in their own browser, which hands the proof back to the core. A newer request cancels an older one.
  if (bridge !== null) return unwrapIpcResult(await bridge.oauthLoopback.begin(provider)).identityToken

  // In a browser the older request wins, because its popup is in front of the user.
  if (running?.provider === provider) return running.token
  if (running !== null) throw new Error(SIGN_IN_IN_PROGRESS)
  if (service === null) throw new Error('This build offers no sign-in with a provider in a browser')
  const request = REQUESTS[provider]
  const attempt = {
    provider,
    token: service.signInWithPopup(request).then(
      (idToken) => {
        if (idToken === null) throw new Error(`Failed to get ID Token for ${request.providerId}`)
        return idToken
      },
      (error: unknown) => {
        throw COLLISION.test(String(error)) ? new Error(SIGN_IN_IN_PROGRESS, { cause: error }) : error
      },
    ),
  }
  running = attempt
  return attempt.token.finally(() => {
    if (running === attempt) running = null
  })
}
