import type { Account } from '../../account/account-store'

/**
 * Makes the events of linked calendars the user's own, and ends the links: on the user's own server there is no such
 * calendar, so nobody else has these events.
 */
export function adoptExternalEvents({ data }: Account): void {
  for (const { provider, calendarId, sync, expandsAtMs, ...event } of Object.values(data.externalEvents)) {
    data.events[event.eventId] ??= event
    delete data.externalEvents[event.eventId]
  }
  data.calendarAccounts = []
}
