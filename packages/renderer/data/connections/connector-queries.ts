/*
 * Gathers the backend calls for connectors in two repositories, one for the MCP apps on offer and
 * one for servers the user added. Reads are exposed as query options whose keys hold a digest of
 * the token, so accounts do not share cached lists. Custom connector records pass through
 * `toCustomConnector` on reads, creates and updates alike, so callers get one shape from all
 * three. No write here invalidates a list key; a caller that wants the change to show has to do
 * that with the exported root keys.
 */
import { queryOptions } from '@tanstack/react-query'
import { createOnce, type SentSlot, sendDeletion, sendEdit } from '#renderer/foundation/changes/send-once'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import {
  type CredentialField,
  type CustomConnectorInput,
  type CustomConnectorPatch,
  connectCustomConnector,
  connectMcpApp,
  createCustomConnector,
  deleteCustomConnector,
  disconnectCustomConnector,
  disconnectMcpApp,
  listCustomConnectors,
  listMcpApps,
  type McpApp,
  openMcpApp,
  setMcpTools,
  submitMcpCredentials,
  updateCustomConnector,
} from '#shared/backend-api/connectors'
import { type CustomConnector, toCustomConnector } from './custom-connector'

const domain = 'mcp'

/** Invalidate these to refresh the lists of every account. */
export const MCP_APPS_KEY = ['mcp', 'apps'] as const
export const CUSTOM_CONNECTORS_KEY = ['mcp', 'custom-connectors'] as const

/** What connecting an app needs next: the provider's page, or what the user has to enter. */
export type McpAppConnectStep =
  | { readonly kind: 'authorize'; readonly authUrl: string }
  | { readonly kind: 'credentials'; readonly fields: readonly CredentialField[] }

/** The apps that the backend offers. */
export const mcpRepo = {
  // The root key comes first because invalidation matches by prefix. The digest tells accounts
  // apart without putting the token itself in the key.
  availableAppsQueryKey: (token: string) => [...MCP_APPS_KEY, accessTokenDigest(token)] as const,

  availableAppsQuery: (token: string) =>
    queryOptions({
      queryKey: mcpRepo.availableAppsQueryKey(token),
      // A missing reply becomes an empty list, since a query function may not resolve to
      // undefined.
      queryFn: async (context): Promise<McpApp[]> =>
        (await callBackend(listMcpApps, { token, domain, ...withQueryFetchReporting(context) })) ?? [],
      enabled: token !== '',
    }),

  // The page takes precedence: a reply with both a page and fields gives 'authorize'. An `authUrl`
  // of '' with two fields gives 'credentials', and '' with an empty field list throws.
  async connect(token: string, provider: string): Promise<McpAppConnectStep> {
    const { authUrl, credentialFields } = await callBackend(connectMcpApp, { token, body: { provider }, domain })
    if (authUrl) return { kind: 'authorize', authUrl }
    if (credentialFields?.length) return { kind: 'credentials', fields: credentialFields }
    throw new Error('The connect reply has neither a page to open nor fields to fill in')
  },

  // Answers the 'credentials' step of `connect`. The reply is dropped, so the caller learns only
  // that the call did not reject.
  async submitCredentials(token: string, provider: string, credentials: Record<string, string>): Promise<void> {
    await callBackend(submitMcpCredentials, { token, body: { provider, credentials }, domain })
  },

  async openApp(token: string, provider: string): Promise<void> {
    await callBackend(openMcpApp, { token, body: { provider, open: true }, domain })
  },

  // Uses the same backend call as `openApp`; only the `open` flag differs.
  async closeApp(token: string, provider: string): Promise<void> {
    await callBackend(openMcpApp, { token, body: { provider, open: false }, domain })
  },

  async disconnect(token: string, provider: string): Promise<void> {
    await callBackend(disconnectMcpApp, { token, body: { provider }, domain })
  },

  async setToolPermission(token: string, provider: string, code: string, enabled: boolean): Promise<void> {
    await callBackend(setMcpTools, { token, body: { provider, code, enabled }, domain })
  },

  // Sends the call of `setToolPermission` without `code`. Leaving that field out is what addresses
  // the provider's tools as a whole.
  async setAllToolsPermission(token: string, provider: string, enabled: boolean): Promise<void> {
    await callBackend(setMcpTools, { token, body: { provider, enabled }, domain })
  },
}

/** The servers that the user has added. */
export const customConnectorRepo = {
  // `options` carries the reporting of a running query. It can be left out to read the list
  // outside the query cache.
  async list(token: string, options?: ReturnType<typeof withQueryFetchReporting>): Promise<CustomConnector[]> {
    const records = await callBackend(listCustomConnectors, { token, domain, ...options })
    return (records ?? []).map((record) => toCustomConnector(record))
  },

  customConnectorsQueryKey: (token: string) => [...CUSTOM_CONNECTORS_KEY, accessTokenDigest(token)] as const,

  customConnectorsQuery: (token: string) =>
    queryOptions({
      queryKey: customConnectorRepo.customConnectorsQueryKey(token),
      queryFn: (context) => customConnectorRepo.list(token, withQueryFetchReporting(context)),
      enabled: token !== '',
      staleTime: 0,
    }),

  // The caller owns `slot` and has to pass the same one when it retries, because nothing in this
  // repository remembers an earlier attempt.
  create: (
    token: string,
    input: CustomConnectorInput,
    slot: SentSlot<CustomConnectorInput>,
  ): Promise<CustomConnector> =>
    createOnce({
      token,
      input,
      slot,
      create: async (body, key) =>
        toCustomConnector(await callBackend(createCustomConnector, { token, body, domain, key })),
      // The blanks stand before the spread, so a field missing from `input` is sent as '' and not
      // left out of the patch. With only `iconFileId` given, that value wins and `accessToken`
      // goes out as ''.
      edit: ({ connectorId }) =>
        customConnectorRepo.update(token, connectorId, { accessToken: '', iconFileId: '', ...input }),
    }),

  // `connectorId` follows the spread so that the argument wins over any id in the patch.
  // `sendEdit` gets a function, not a started request, so the sending is left to it.
  async update(token: string, connectorId: string, patch: CustomConnectorPatch): Promise<CustomConnector> {
    const body = { ...patch, connectorId }
    return toCustomConnector(await sendEdit(() => callBackend(updateCustomConnector, { token, body, domain })))
  },

  /** Returns the page on which the user authorises, or null when the connector needs none and is connected. */
  async connect(token: string, connectorId: string): Promise<string | null> {
    const { authUrl } = await callBackend(connectCustomConnector, { token, body: { connectorId }, domain })
    // `||` also turns an empty string into null, so callers need to test for null only.
    return authUrl || null
  },

  async disconnect(token: string, connectorId: string): Promise<void> {
    await callBackend(disconnectCustomConnector, { token, body: { connectorId }, domain })
  },

  async remove(token: string, connectorId: string): Promise<void> {
    await sendDeletion(() => callBackend(deleteCustomConnector, { token, body: { connectorId }, domain }))
  },
}
