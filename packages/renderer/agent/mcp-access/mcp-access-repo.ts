import { queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import type { HttpRequestOptions } from '#renderer/foundation/http/create-http-request'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import {
  getMcpConsentInfo,
  listMcpAccessKeys,
  type McpAccessKeyRecord,
  resetMcpAccessKey,
  submitMcpConsent,
} from '#shared/backend-api/mcp-access'
import { classifyMcpAccessError, isStaleConsentRequest, McpAccessError } from './mcp-access-error'

// The replies hold the keys, which must not get into the browser's cache on disk.
const KEYS_REQUEST = { domain: 'mcp-access', cache: 'no-store' } as const
const CONSENT_DOMAIN = 'mcp-consent'
const STALE_MS = 5 * 60_000

/** Invalidate it to read the keys of every account again. */
export const ACCESS_KEYS_KEY = ['mcp-access', 'access-keys'] as const

/** Lets another program use the account. It stays in memory: no query here may be marked to persist. */
export interface McpAccessKey {
  readonly id: number
  readonly accessKey: string | null
  /** The server's text, like `lastUsedAt`. */
  readonly createdAt: string | null
  readonly lastUsedAt: string | null
}

export interface McpConsentInfo {
  readonly clientName: string | null
  readonly redirectUriHost: string
}

const trimmedOrNull = (text: string | null | undefined) => text?.trim() || null

function toMcpAccessKey({ id, accessKey, createTime, lastUsedTime }: McpAccessKeyRecord): McpAccessKey {
  return {
    id,
    accessKey: accessKey ?? null,
    createdAt: trimmedOrNull(createTime),
    lastUsedAt: trimmedOrNull(lastUsedTime),
  }
}

/** Runs a call of the consent page, and throws its failure as `McpAccessError`. */
async function consentCall<Reply>(
  operation: 'consent-info' | 'consent',
  send: (options: Pick<HttpRequestOptions, 'domain' | 'reportErrors'>) => Promise<Reply>,
): Promise<Reply> {
  try {
    return await send({ domain: CONSENT_DOMAIN, reportErrors: (error) => !isStaleConsentRequest(error) })
  } catch (error) {
    if (isStaleConsentRequest(error)) addRendererBreadcrumb('auth', 'mcp consent request stale', { operation })
    throw new McpAccessError(classifyMcpAccessError(error), error)
  }
}

export const mcpAccessRepo = {
  accessKeysQueryKey: (token: string) => [...ACCESS_KEYS_KEY, accessTokenDigest(token)] as const,

  accessKeysQuery: (token: string) =>
    queryOptions({
      queryKey: mcpAccessRepo.accessKeysQueryKey(token),
      queryFn: (context) => mcpAccessRepo.fetchAccessKeys(token, withQueryFetchReporting(context)),
      enabled: token !== '',
      staleTime: STALE_MS,
    }),

  fetchAccessKeys: async (
    token: string,
    options?: ReturnType<typeof withQueryFetchReporting>,
  ): Promise<McpAccessKey[]> =>
    (await callBackend(listMcpAccessKeys, { token, ...KEYS_REQUEST, ...options })).map(toMcpAccessKey),

  resetAccessKey: async (token: string): Promise<McpAccessKey> =>
    toMcpAccessKey(await callBackend(resetMcpAccessKey, { token, ...KEYS_REQUEST })),

  fetchConsentInfo: (token: string, requestId: string): Promise<McpConsentInfo> =>
    consentCall('consent-info', async (options) => {
      const info = await callBackend(getMcpConsentInfo, { token, query: { request_id: requestId }, ...options })
      return { clientName: trimmedOrNull(info.clientName), redirectUriHost: info.redirectUriHost }
    }),

  /** Returns the address at which the outside program waits. */
  submitConsent: (token: string, requestId: string, approve: boolean): Promise<string> =>
    consentCall('consent', async (options) => {
      const { redirectUri } = await callBackend(submitMcpConsent, { token, body: { requestId, approve }, ...options })
      return redirectUri
    }),
}
