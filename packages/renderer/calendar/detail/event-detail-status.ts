import * as m from '#renderer/messages/calendar-sync'
import { type CalendarEvent, PROVIDER_NAMES } from '../model/calendar-event'
import type { SyncFailure } from '../sync/sync-failure'
import type { EventReadOnlyState } from './read-only-state'

const ASKS_FOR_SIGN_IN = /reconnect|expired|reauth|token/i

export interface EventDetailStatus {
  readonly readOnly: boolean
  readonly readOnlyNotice: string | null
  readonly syncFailureNotice: string | null
}

/** What the card says besides the event's own content. */
export function buildEventDetailStatus(
  event: Pick<CalendarEvent, 'readOnlyReason'>,
  { readOnly, readOnlyReason }: EventReadOnlyState,
  syncFailure: SyncFailure | null,
): EventDetailStatus {
  // The failure says enough, unless nothing helps before a new sign-in.
  const isSaid = syncFailure !== null && !ASKS_FOR_SIGN_IN.test(event.readOnlyReason ?? '')
  return {
    readOnly: readOnly || syncFailure?.hasPartialWrite === true,
    readOnlyNotice: isSaid ? null : readOnlyReason,
    syncFailureNotice: syncFailure && describeFailure(syncFailure),
  }
}

function describeFailure({ provider, action, hasPartialWrite, isBlockedByPriorFailure }: SyncFailure): string {
  const name = { provider: PROVIDER_NAMES[provider] }
  if (action.kind === 'cancel') return m.calendarFailureCancel(name)
  if (!hasPartialWrite && isBlockedByPriorFailure) return m.calendarFailureBlocked(name)
  return m.calendarFailureWrite(name)
}
