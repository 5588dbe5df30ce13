import * as m from '#renderer/messages/calendar'
import { OWN_CALENDAR } from '../editor/writable-calendars'
import type { CalendarAccount } from '../model/calendar-account'
import { type CalendarEvent, PROVIDER_NAMES } from '../model/calendar-event'
import { providerOf } from '../model/event-identity'
import {
  type EventLock,
  findEventCalendar,
  isSyncPending,
  PENDING_SYNC_REASON,
  resolveEventWritability,
} from '../model/writability'

export interface EventReadOnlyState {
  readonly readOnly: boolean
  readonly readOnlyReason: string | null
  readonly calendarName?: string
}

function providerText(event: CalendarEvent): { provider: string } {
  const provider = providerOf(event)
  return { provider: provider ? PROVIDER_NAMES[provider] : OWN_CALENDAR.name }
}

export function resolveEventReadOnlyState(
  event: CalendarEvent,
  accounts: readonly CalendarAccount[],
  lock?: EventLock,
): EventReadOnlyState {
  const { writable, kind } = resolveEventWritability(event, accounts, lock)
  const provider = providerText(event)
  const reasons = {
    writable: () => null,
    'account-disconnected': () => m.calendarNeedsReconnect(provider),
    'sync-pending': () => m.calendarSyncPending(provider),
    'recurrence-preview': () => m.calendarSyncPending(provider),
    'sync-failed': () => m.calendarSyncFailed(provider),
    'subscribed-readonly': () => resolveReadOnlyReasonText(event) ?? m.calendarReadOnly(provider),
  }
  const calendarName = event.calendarName ?? findEventCalendar(event, accounts)?.name
  return { readOnly: !writable, readOnlyReason: reasons[kind](), calendarName }
}

/** The server's English reasons are meant for logs and get our own words. A reason in another script is shown as is. */
export function resolveReadOnlyReasonText(event: CalendarEvent): string | null {
  const provider = providerText(event)
  if (isSyncPending(event)) return m.calendarSyncPending(provider)
  const reason = event.readOnlyReason?.trim()
  if (!reason || (reason === PENDING_SYNC_REASON && event.syncStatus === 'synced')) return null
  if (/reconnect|expired|reauth|token/i.test(reason)) return m.calendarNeedsReconnect(provider)
  if (/sync|pending/i.test(reason)) return m.calendarSyncPending(provider)
  return /^[ -~]+$/.test(reason) ? m.calendarReadOnly(provider) : reason
}
