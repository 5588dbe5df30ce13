/*
 * Gathers the account list, the user's settings, the system configuration and the running sign-in
 * into one object for the account panels. Reads come from queries. Changes go through one shared
 * mutation, except for linking, which runs in the OAuth flow and reports its end to a handler
 * here. When the account list shows that the provider being linked has arrived, the flow is asked
 * to check again.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo } from 'react'
import { settingsRepo } from '#renderer/data/account/settings-repo'
import { useWithPendingChanges } from '#renderer/foundation/changes/pending-changes'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import { systemConfigQuery } from '#renderer/foundation/system-config'
import * as m from '#renderer/messages/calendar-accounts'
import type { OAuthFlowEnd } from '#renderer/oauth/oauth-flow-store'
import { refreshAfterOAuthSuccess } from '#renderer/oauth/refresh-after-oauth'
import { useConnectorOAuthFlow } from '#renderer/oauth/use-connector-oauth-flow'
import { accountListQuery, externalQueryKeys } from '../data/account-queries'
import { buildWritableCalendarList } from '../editor/writable-calendars'
import { type CalendarAccount, parseExternalProviderList } from '../model/calendar-account'
import { type ExternalProvider, PROVIDER_NAMES } from '../model/calendar-event'
import { showToast } from '../toast/toast-store'
import { createAccountActions, resolveDefaultCalendar } from './account-actions'

export type CalendarAccountsController = ReturnType<typeof useCalendarAccounts>

/** The linked accounts as the user sees and changes them. */
export function useCalendarAccounts(accounts: readonly CalendarAccount[], token: string) {
  const client = useQueryClient()
  const actions = useMemo(() => createAccountActions(client, token), [client, token])
  // An empty `accounts` can also mean that the list has not loaded. Without this flag each enabled
  // provider would be offered for linking during that time.
  const isListKnown = useQuery(accountListQuery(token)).isSuccess
  const stored = useQuery(settingsRepo.userSettingsQuery(token)).data
  const settings = useWithPendingChanges(settingsRepo.userSettingsQueryKey(token), stored)
  const { appConfigs } = useQuery(systemConfigQuery(token)).data ?? {}
  // The mutation takes the work itself as its variable, so different actions share one pending
  // flag and one error toast.
  const change = useMutation({
    mutationFn: (run: () => Promise<void>) => run(),
    onError: (error) => showToast(errorUserText(error, m.calendarAccountChangeFailed), { tone: 'error' }),
  })

  const flow = useConnectorOAuthFlow(token, () => {
    void client.invalidateQueries({ queryKey: externalQueryKeys.accountsRoot })
  })
  const { target } = flow.state
  // The flow can have a target of another kind, which must not appear as a calendar being
  // connected.
  const connectingProvider = target?.kind === 'calendar' ? target.provider : undefined
  // An account that needs a new sign-in does not count. Otherwise a reconnection would look
  // finished at its start, as the old account is still listed as connected.
  const isLinked = (provider: ExternalProvider) =>
    accounts.some((account) => account.provider === provider && account.connected && !account.needsReconnect)

  // The backend reports the new account before the user has come back from the browser.
  const isArrived = connectingProvider !== undefined && isLinked(connectingProvider)
  // The effect event reads the latest `recheck`, so the effect depends on `isArrived` alone and
  // does not run again when the function changes identity.
  const recheck = useEffectEvent(flow.recheck)
  useEffect(() => {
    if (isArrived) void recheck()
  }, [isArrived])

  // An end for a reason other than these two shows no toast.
  function finishConnection(provider: ExternalProvider, { reason, cause }: OAuthFlowEnd): void {
    const name = { provider: PROVIDER_NAMES[provider] }
    if (reason === 'connected') {
      void refreshAfterOAuthSuccess(client)
      showToast(m.calendarLinked(name))
    } else if (reason === 'failed') {
      const text = () => m.calendarNotLinked(name)
      // Without a cause the user has refused, or the provider's page has said why.
      if (cause === undefined) showToast(text(), { tone: 'info' })
      else showToast(errorUserText(cause, text), { tone: 'error' })
    }
  }

  const providers = parseExternalProviderList(
    appConfigs?.find(({ name }) => name === 'external_calendar_providers')?.value,
  )
  // An account that needs a new sign-in stays in `accounts` while it is connected, and its
  // provider is therefore not offered again under `providers`.
  return {
    accounts: accounts.filter(({ connected }) => connected),
    /** Those that can still be linked. */
    providers: providers.filter(
      ({ source, enabled }) =>
        isListKnown &&
        appConfigs !== undefined &&
        enabled &&
        !accounts.some(({ provider, connected }) => connected && provider === source),
    ),
    writableCalendars: buildWritableCalendarList(accounts),
    defaultCalendar: resolveDefaultCalendar(settings, accounts),
    accountChangesPending: change.isPending,
    connectingProvider,
    flow,

    connect(provider: ExternalProvider): void {
      flow.start({
        target: { kind: 'calendar', provider },
        prepare: () => actions.requestConnection(provider),
        // The provider is bound when the flow starts, so the toast names the right one even if the
        // target has been cleared by then.
        onEnd: (end) => finishConnection(provider, end),
      })
    },
    toggleCalendar: (account: CalendarAccount, calendarId: string) =>
      change.mutate(() => actions.toggleCalendar(account, calendarId)),
    disconnectProvider: (provider: ExternalProvider) => change.mutate(() => actions.disconnect(provider)),
    changeDefaultCalendar: (key: string) => change.mutate(() => actions.changeDefaultCalendar(key)),
    syncNow(provider: ExternalProvider): void {
      // The toast comes after the awaited sync. A rejection skips it and reaches the mutation's
      // `onError`.
      change.mutate(async () => {
        await actions.syncNow(provider)
        showToast(m.calendarSynced({ provider: PROVIDER_NAMES[provider] }))
      })
    },
  }
}
