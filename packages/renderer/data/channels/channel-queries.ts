import { queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import {
  type ChannelBinding,
  type ChannelBindSession,
  getChannelBindStatus,
  listChannelBindings,
  startChannelBind,
  unbindChannel,
} from '#shared/backend-api/channels'

const domain = 'channel'
const STALE_MS = 60_000
const STATUS_POLL_MS = 2000
const STATUS_RETRIES = 2

export type ChannelBindings = Readonly<Record<string, ChannelBinding>>

export const channelQueryKeys = {
  bindingsRoot: () => ['channel', 'bindings'],
  bindings: (token: string) => ['channel', 'bindings', accessTokenDigest(token)],
}

/** The messaging channels that the account can use, by id. */
export function channelBindingsQuery(token: string) {
  return queryOptions({
    queryKey: channelQueryKeys.bindings(token),
    queryFn: async (context): Promise<ChannelBindings> =>
      (await callBackend(listChannelBindings, { token, domain, ...withQueryFetchReporting(context) })) ?? {},
    enabled: token !== '',
    staleTime: STALE_MS,
    // The settings know from their first frame whether to list channels.
    meta: { persist: true },
  })
}

/** Asks again and again until the user has answered or the code is no longer valid. */
export function channelBindStatusQuery(token: string, sessionKey: string) {
  return queryOptions({
    queryKey: ['channel', 'bind-status', accessTokenDigest(token), sessionKey],
    queryFn: async (context): Promise<string> =>
      (
        await callBackend(getChannelBindStatus, {
          token,
          query: { sessionKey },
          domain,
          ...withQueryFetchReporting(context),
        })
      ).status,
    refetchInterval: ({ state }) => (isBindOver(state.data) || state.status === 'error' ? false : STATUS_POLL_MS),
    // The user looks at a phone meanwhile, so this window is in the background.
    refetchIntervalInBackground: true,
    retry: STATUS_RETRIES,
    staleTime: 0,
    gcTime: 0,
  })
}

function isBindOver(status: string | undefined): boolean {
  return status === 'confirmed' || status === 'expired' || status === 'failed'
}

export function startBind(token: string, channel: string): Promise<ChannelBindSession> {
  return callBackend(startChannelBind, { token, body: { channel }, domain })
}

/** Returns whether the backend disconnected the channel. */
export async function unbind(token: string, channel: string): Promise<boolean> {
  return (await callBackend(unbindChannel, { token, body: { channel }, domain })).success === true
}
