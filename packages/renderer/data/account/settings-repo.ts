import { queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import type { HttpRequestOptions } from '#renderer/foundation/http/create-http-request'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { CallBody, CallReply } from '#shared/backend-api/call'
import { listUserSettings, updateUserSettings } from '#shared/backend-api/user'

const DOMAIN = 'user-settings'
const STALE_MS = 5 * 60_000

/** A setting that the backend keeps for the account; each feature encodes its own values as text. */
export type UserSetting = NonNullable<CallReply<typeof listUserSettings>>['settings'][number]

/** Smart topics are shown unless the account has turned them off. */
export function isShowTopicsEnabled(settings: readonly UserSetting[] | undefined): boolean {
  return settings?.find(({ key }) => key === 'show_topics')?.value !== '0'
}

export const settingsRepo = {
  async fetchUserSettings(
    token: string,
    options?: Pick<HttpRequestOptions, 'signal' | 'fetchErrorReporting'>,
  ): Promise<UserSetting[]> {
    const stored = await callBackend(listUserSettings, { token, domain: DOMAIN, ...options })
    return stored?.settings ?? []
  },

  userSettingsQueryKey: (token: string) => ['user', 'settings', accessTokenDigest(token)] as const,

  userSettingsQuery: (token: string) =>
    queryOptions({
      queryKey: settingsRepo.userSettingsQueryKey(token),
      queryFn: (context) => settingsRepo.fetchUserSettings(token, withQueryFetchReporting(context)),
      enabled: token !== '',
      staleTime: STALE_MS,
      meta: { persist: true },
    }),

  /** Sends the given settings and leaves the cached list to the caller, who knows what the user should see meanwhile. */
  async updateSettings(token: string, settings: CallBody<typeof updateUserSettings>['settings']): Promise<void> {
    await callBackend(updateUserSettings, { token, body: { settings }, domain: DOMAIN })
  },
}
