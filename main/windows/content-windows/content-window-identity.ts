import { z } from 'zod'
import { buildBackendRequestHeaders } from '#main/backend-client/request-headers'

const VERIFY_TIMEOUT_MS = 15_000

const profileSchema = z.object({ data: z.object({ uid: z.string().min(1).max(256) }) })

export interface ContentWindowIdentityOptions {
  /** A process talks to one backend for its whole life. */
  readonly backend: { readonly cellId: string; readonly apiBaseUrl: string }
  getToken(): Promise<string | null>
  fetch(url: string, init: RequestInit): Promise<Response>
}

/** Returns the function that names the signed-in account and its backend, as the backend itself confirms them. */
export function createContentWindowIdentity(
  options: ContentWindowIdentityOptions,
): (clientId: string) => Promise<string> {
  const { backend, getToken } = options
  let cached: { readonly token: string; readonly clientId: string; readonly scope: Promise<string> } | null = null

  async function verify(authToken: string, clientId: string): Promise<string> {
    const response = await options.fetch(`${backend.apiBaseUrl.replace(/\/+$/, '')}/user/profile`, {
      headers: buildBackendRequestHeaders({ authToken, clientId }),
      signal: AbortSignal.timeout(VERIFY_TIMEOUT_MS),
    })
    if (!response.ok) throw new Error('Account verification failed')
    const body: unknown = await response.json().catch(() => {
      throw new Error('Invalid account profile response')
    })
    const profile = profileSchema.safeParse(body)
    if (!profile.success) throw new Error('Invalid account identity')
    return JSON.stringify([backend.cellId, profile.data.data.uid])
  }

  return async function resolveScope(clientId) {
    const token = await getToken()
    if (!token) throw new Error('Authentication required')
    if (cached?.token !== token || cached.clientId !== clientId) {
      cached = { token, clientId, scope: verify(token, clientId) }
    }
    const entry = cached
    const scope = await entry.scope.catch((error: unknown) => {
      if (cached === entry) cached = null
      throw error
    })
    if ((await getToken()) !== token) throw new Error('Account changed')
    return scope
  }
}
