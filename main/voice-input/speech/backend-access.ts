import type { ClientMeta } from '#main/backend-client/client-meta'
import type { AskAiSession } from '../ports/ask-ai-services'
import type { BackendSttConfig } from '../ports/recording-services'

/** How the backend is reached for the signed-in user. Each part may be missing. */
export interface BackendAccess {
  readonly apiBaseUrl?: string
  getToken?(): Promise<string | null>
  getClientId?(): Promise<string | null>
  getClientMeta?(): ClientMeta
}

/** A part that cannot be read is missing. */
export async function readCredentials({ getToken, getClientId }: BackendAccess) {
  const [authToken, clientId] = await Promise.all([getToken?.().catch(() => null), getClientId?.().catch(() => null)])
  return { authToken: authToken || null, clientId: clientId || null }
}

export async function resolveAskAiSession(access: BackendAccess): Promise<AskAiSession | null> {
  const { authToken, clientId } = await readCredentials(access)
  return authToken && access.apiBaseUrl ? { apiBaseUrl: access.apiBaseUrl, authToken, clientId } : null
}

type TakeConfig = Omit<BackendSttConfig, 'provider' | 'getClientMeta' | keyof AskAiSession>

export async function resolveBackendSttConfig(
  access: BackendAccess,
  take: TakeConfig,
): Promise<BackendSttConfig | null> {
  const session = await resolveAskAiSession(access)
  if (!session?.clientId) return null
  const { clientId } = session
  return { provider: 'backend', ...session, clientId, getClientMeta: access.getClientMeta, ...take }
}
