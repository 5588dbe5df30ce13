import type { QueryClient } from '@tanstack/react-query'
import { settingsRepo, type UserSetting } from '#renderer/data/account/settings-repo'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import { sendEdit } from '#renderer/foundation/changes/send-once'
import { callBackend } from '#renderer/foundation/http/call-backend'
import * as api from '#shared/backend-api/external-calendars'
import { accountListQuery, externalQueryKeys } from '../data/account-queries'
import { buildWritableCalendarList, OWN_CALENDAR, type WritableCalendarOption } from '../editor/writable-calendars'
import type { CalendarAccount } from '../model/calendar-account'
import type { ExternalProvider } from '../model/calendar-event'

const domain = 'calendar'
const DEFAULT_CALENDAR_SETTING = 'default_calendar'

/** The calendar for new events: the user's own one when the chosen one cannot be written any more. */
export function resolveDefaultCalendar(
  settings: readonly UserSetting[] | undefined,
  accounts: readonly CalendarAccount[],
): WritableCalendarOption {
  const chosen = settings?.find(({ key }) => key === DEFAULT_CALENDAR_SETTING)?.value
  return buildWritableCalendarList(accounts).find(({ key }) => key === chosen) ?? OWN_CALENDAR
}

export function readDefaultCalendar(client: QueryClient, token: string): WritableCalendarOption {
  const pending = pendingChangesOf(client)
  const accounts = pending.read<CalendarAccount[]>(accountListQuery(token).queryKey)
  return resolveDefaultCalendar(pending.read(settingsRepo.userSettingsQueryKey(token)), accounts ?? [])
}

/** Changes to the linked accounts. Each shows at once and is taken back when it fails. */
export function createAccountActions(client: QueryClient, token: string) {
  const pending = pendingChangesOf(client)

  async function changeAccounts(
    apply: (accounts: CalendarAccount[]) => CalendarAccount[],
    send: () => Promise<unknown>,
  ): Promise<void> {
    await pending.run({ queryKey: externalQueryKeys.accountsRoot, apply, send: () => sendEdit(send) })
  }

  return {
    /** Showing a calendar of an account that is hidden as a whole brings the account back, with this calendar alone. */
    toggleCalendar({ provider, selectedCalendarIds }: CalendarAccount, calendarId: string): Promise<void> {
      const isShown = selectedCalendarIds.includes(calendarId)
      const others = selectedCalendarIds.filter((id) => id !== calendarId)
      const shown = { showEnabled: true, selectedCalendarIds: isShown ? others : [...others, calendarId] }
      return changeAccounts(
        (accounts) => accounts.map((account) => (account.provider === provider ? { ...account, ...shown } : account)),
        () => callBackend(api.editCalendarAccount, { token, domain, body: { provider, ...shown } }),
      )
    },

    disconnect(provider: ExternalProvider): Promise<void> {
      return changeAccounts(
        (accounts) => accounts.filter((account) => account.provider !== provider),
        () => callBackend(api.disconnectCalendarAccount, { token, domain, body: { provider } }),
      )
    },

    async syncNow(provider: ExternalProvider): Promise<void> {
      await callBackend(api.syncCalendarAccount, { token, domain, body: { provider } })
      await client.invalidateQueries({ queryKey: externalQueryKeys.eventsRoot })
    },

    async changeDefaultCalendar(value: string): Promise<void> {
      const setting = { key: DEFAULT_CALENDAR_SETTING, value }
      await pending.run<UserSetting[], void>({
        queryKey: settingsRepo.userSettingsQueryKey(token),
        apply: (settings) => [...settings.filter(({ key }) => key !== setting.key), setting],
        send: () => sendEdit(() => settingsRepo.updateSettings(token, [setting])),
        isReadAgain: false,
      })
    },

    async requestConnection(provider: ExternalProvider): Promise<{ readonly authUrl: string }> {
      return callBackend(api.connectCalendarAccount, { token, domain, body: { provider } })
    },
  }
}
