import type { ClientMeta } from '#main/backend-client/client-meta'
import type { AskAiSession } from '../ports/ask-ai-services'

/** How the session reaches the backend for the signed-in user. Each part may be missing. */
export interface BackendAccess {
  readonly apiBaseUrl?: string
  getToken?(): Promise<string | null>
  getClientId?(): Promise<string | null>
  getClientMeta?(): ClientMeta
}

export async function readCredentials({ getToken, getClientId }: BackendAccess) {
  const [authToken, clientId] = await Promise.all([getToken?.(), getClientId?.()])
  return { authToken: authToken || null, clientId: clientId || null }
}

export async function resolveAskAiSession(access: BackendAccess): Promise<AskAiSession | null> {
  const { authToken, clientId } = await readCredentials(access)
  return authToken && access.apiBaseUrl ? { apiBaseUrl: access.apiBaseUrl, authToken, clientId } : null
}
