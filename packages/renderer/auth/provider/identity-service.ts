import { appEnv } from '#renderer/foundation/env/app-env'
import { createRandomId } from '#renderer/foundation/platform/client-id'

export interface ProviderRequest {
  /** The provider's name at the service. */
  readonly providerId: string
  readonly scopes: readonly string[]
  readonly customParameters?: Readonly<Record<string, string>>
}

/** The hosted service through which a browser user signs in with a provider. */
export interface IdentityService {
  /** Resolves to the provider's ID token, or to null when the service has none. */
  signInWithPopup(request: ProviderRequest): Promise<string | null>
}

interface PopupAnswer {
  readonly state: string
  readonly idToken?: string
  readonly error?: string
}

const CLOSED_POLL_MS = 400
const POPUP_FEATURES = 'popup,width=480,height=640'

/** Null where the build has no key for the service: then nobody is offered a provider in a browser. */
export function getIdentityService(): IdentityService | null {
  const { apiKey, authDomain } = appEnv.identityService
  if (apiKey === undefined || authDomain === undefined) return null
  // Only a service on this machine is reached without encryption.
  const scheme = /^(localhost|127\.0\.0\.1)([:/]|$)/.test(authDomain) ? 'http' : 'https'
  return createPopupIdentityService(`${scheme}://${authDomain}`, apiKey)
}

/** The service's page signs the user in and posts the answer to the window that opened it. */
function createPopupIdentityService(address: string, apiKey: string): IdentityService {
  return {
    signInWithPopup({ providerId, scopes, customParameters }) {
      const state = createRandomId()
      const query = new URLSearchParams({
        ...customParameters,
        ...{ apiKey, providerId, state, scopes: scopes.join(' '), origin: location.origin },
      })
      const popup = window.open(`${address}/popup?${query}`, '_blank', POPUP_FEATURES)
      if (popup === null) return Promise.reject(new Error('The sign-in popup was blocked'))
      return readPopupAnswer(popup, new URL(address).origin, state)
    },
  }
}

function readPopupAnswer(popup: Window, origin: string, state: string): Promise<string | null> {
  const listening = new AbortController()
  return new Promise<string | null>((resolve, reject) => {
    const onMessage = ({ source, origin: sender, data }: MessageEvent<PopupAnswer>) => {
      if (source !== popup || sender !== origin || data?.state !== state) return
      if (data.error === undefined) resolve(data.idToken || null)
      else reject(new Error(data.error))
    }
    window.addEventListener('message', onMessage, listening)
    const timer = setInterval(() => {
      // The user changed their mind.
      if (popup.closed) reject(new DOMException('The sign-in popup was closed', 'AbortError'))
    }, CLOSED_POLL_MS)
    listening.signal.addEventListener('abort', () => clearInterval(timer))
  }).finally(() => {
    listening.abort()
    popup.close()
  })
}
