import { type CalendarAccount, isCalendarWritable } from '../model/calendar-account'
import { EXTERNAL_PROVIDERS, PROVIDER_NAMES } from '../model/calendar-event'
import { OWN_CALENDAR_KEY, providerOfTarget } from './editor-form'

export interface WritableCalendarOption {
  readonly key: string
  readonly name: string
  /** The provider's name. */
  readonly sub?: string
  readonly color?: string
}

export const OWN_CALENDAR: WritableCalendarOption = { key: OWN_CALENDAR_KEY, name: 'tessaLoom' }

/** "Google · Work", since calendars of different providers can have the same name. */
export function calendarLabel({ name, sub }: WritableCalendarOption): string {
  return sub ? `${sub} · ${name}` : name
}

export function buildWritableCalendarList(accounts: readonly CalendarAccount[]): WritableCalendarOption[] {
  const external = EXTERNAL_PROVIDERS.flatMap((provider) =>
    accounts
      .filter((account) => account.provider === provider && account.connected && !account.needsReconnect)
      .flatMap(({ calendars }) => calendars.filter(isCalendarWritable))
      .map(({ calendarId, name, backgroundColor }) => ({
        key: `${provider}:${calendarId}`,
        name,
        sub: PROVIDER_NAMES[provider],
        color: backgroundColor,
      })),
  )
  return [OWN_CALENDAR, ...external]
}

/** An event stays meant for its calendar when that account is no longer connected, or not loaded yet. */
export function findCalendar(calendars: readonly WritableCalendarOption[], target: string): WritableCalendarOption {
  const provider = providerOfTarget(target)
  const unlisted = provider ? { key: target, name: PROVIDER_NAMES[provider] } : OWN_CALENDAR
  return calendars.find(({ key }) => key === target) ?? unlisted
}
