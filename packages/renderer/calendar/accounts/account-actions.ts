import type { QueryClient } from '@tanstack/react-query'
import { settingsRepo, type UserSetting } from '#renderer/account/settings-repo'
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
  const settings = client.getQueryData(settingsRepo.userSettingsQuery(token).queryKey)
  return resolveDefaultCalendar(settings, client.getQueryData(accountListQuery(token).queryKey) ?? [])
}

/** Changes to the linked accounts. Each shows at once and is taken back when it fails. */
export function createAccountActions(client: QueryClient, token: string) {
  const { queryKey } = accountListQuery(token)
  let runningCount = 0

  async function changeAccounts(
    change: (accounts: CalendarAccount[]) => CalendarAccount[],
    send: () => Promise<unknown>,
  ): Promise<void> {
    runningCount += 1
    await client.cancelQueries({ queryKey })
    const before = client.getQueryData(queryKey)
    client.setQueryData(queryKey, (accounts) => accounts && change(accounts))
    try {
      await send()
    } catch (error) {
      client.setQueryData(queryKey, before)
      throw error
    } finally {
      runningCount -= 1
      // An earlier refetch would hide the changes that are still on their way.
      if (runningCount === 0) void client.invalidateQueries({ queryKey: externalQueryKeys.accountsRoot })
    }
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
      const settings = settingsRepo.userSettingsQuery(token).queryKey
      const before = client.getQueryData(settings)
      const setting = { key: DEFAULT_CALENDAR_SETTING, value }
      client.setQueryData(settings, (current = []) => [...current.filter(({ key }) => key !== setting.key), setting])
      try {
        await settingsRepo.updateSettings(token, [setting])
      } catch (error) {
        client.setQueryData(settings, before)
        throw error
      }
    },

    async requestConnection(provider: ExternalProvider): Promise<{ readonly authUrl: string }> {
      return callBackend(api.connectCalendarAccount, { token, domain, body: { provider } })
    },
  }
}
