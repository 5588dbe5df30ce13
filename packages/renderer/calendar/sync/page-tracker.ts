import type { QueryClient } from '@tanstack/react-query'
import { currentAccessToken, subscribeAccount } from '#renderer/foundation/session/session'
import { createBackgroundSyncReporter } from '#renderer/foundation/telemetry/background-sync-reporter'
import * as m from '#renderer/messages/calendar-sync'
import { externalQueryKeys } from '../data/account-queries'
import { SYNC_LIMITS } from '../limits'
import { type CalendarEvent, PROVIDER_NAMES } from '../model/calendar-event'
import { dismissToast, showToast } from '../toast/toast-store'
import { applySettledFact } from './apply-settled-fact'
import { createExternalCalendarApi } from './external-calendar-api'
import { createExternalSyncTracker, type ExternalSyncTracker, type SyncNotice } from './external-sync-tracker'
import { waitForChange } from './wait-for-change'

const toastId = (operationId: string) => `op:${operationId}`

const FAILURE_TEXTS = {
  'change-refused': m.calendarSyncRefused,
  'event-refused': m.calendarSyncEventRefused,
  repairable: m.calendarSyncNeedsRepair,
}

/** Each write has one notice, which changes in place. */
function showNotice(notice: SyncNotice): void {
  const { operationId } = notice
  const id = toastId(operationId)
  if ('message' in notice) {
    showToast(notice.message, { id, tone: notice.kind === 'pending' ? 'syncing' : 'success' })
    return
  }
  const provider = { provider: PROVIDER_NAMES[notice.provider] }
  if (notice.kind === 'slow') {
    showToast(m.calendarSyncSlow(provider), { id: `calendar-slow-sync:${operationId}`, tone: 'info' })
  } else if (notice.kind === 'partial') {
    showToast(m.calendarSyncPartial(provider), { id, tone: 'info' })
  } else {
    showToast(FAILURE_TEXTS[notice.failure](provider), { id, tone: 'error' })
  }
}

/** Call it where the user is told the same in another place. */
export function dismissNotice(operationId: string): void {
  dismissToast(toastId(operationId))
}

let current: { readonly token: string; readonly tracker: ExternalSyncTracker } | undefined

/** The tracker of the signed-in account. It goes on when the user leaves the calendar, and ends with the session. */
export function externalSyncOf(client: QueryClient, token: string): ExternalSyncTracker {
  if (current?.token === token) return current.tracker
  current?.tracker.dispose()

  const monitor = createBackgroundSyncReporter({ scope: 'external-calendar' })
  const events = { queryKey: externalQueryKeys.eventsRoot }
  const tracker = createExternalSyncTracker({
    api: createExternalCalendarApi(token),
    limits: SYNC_LIMITS,
    monitor,
    now: Date.now,
    wait: (ms, provider, signal) => waitForChange(ms, { provider, signal, onWake: monitor.markWake }),
    notify: showNotice,
    dismiss: dismissNotice,
    refetch: () => void client.invalidateQueries(events),
    applyFact(fact) {
      client.setQueriesData<readonly CalendarEvent[]>(events, (cached) => cached && applySettledFact(cached, fact))
    },
  })
  const stopFollowing = subscribeAccount(() => {
    if (currentAccessToken() === token) return
    stopFollowing()
    tracker.dispose()
    if (current?.tracker === tracker) current = undefined
  })
  current = { token, tracker }
  return tracker
}
