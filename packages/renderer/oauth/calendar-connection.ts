/*
 * Holds cache keys for calendar queries and brings an account's provider and status into one
 * spelling, so that callers can compare them directly.
 */
import type { z } from 'zod'
import type { serverCalendarAccountSchema } from '#shared/backend-api/external-calendars'

export const CALENDAR_ACCOUNTS_KEY = ['calendar', 'account-list'] as const

/** The events of all providers. */
export const EXTERNAL_EVENTS_KEY = ['calendar', 'google-events'] as const

type ServerAccount = z.output<typeof serverCalendarAccountSchema>

export function readCalendarConnection(account: Pick<ServerAccount, 'provider' | 'status' | 'needsReconnect'>) {
  // An absent status becomes '' and counts as not connected. NEEDS_RECONNECT sets both flags
  // below, so whoever wants a usable connection must test both.
  const status = account.status?.trim().toUpperCase() ?? ''
  return {
    provider: account.provider?.trim().toLowerCase(),
    status,
    connected: status === 'CONNECTED' || status === 'NEEDS_RECONNECT',
    needsReconnect: account.needsReconnect === true || status === 'NEEDS_RECONNECT',
  }
}
