/*
 * Sends writes to external calendars, asks how they are getting on, and brings the different
 * answers into one OperationState. An upsert is answered with the event itself, a deletion with a
 * bare operation record, and a question with a record that may carry an event. One conversion
 * serves all three: it takes a value from the record first and from the mapped event second.
 */
import { callBackend } from '#renderer/foundation/http/call-backend'
import { getBusinessCode, HttpError } from '#renderer/foundation/http/request-errors'
import type { ServerEvent } from '#shared/backend-api/calendar'
import * as api from '#shared/backend-api/external-calendars'
import type { CalendarEvent, ExternalProvider } from '../model/calendar-event'
import { mapServerCalendarEvent } from '../model/map-server-event'

const domain = 'calendar'

/** What the backend says about a write. */
export interface OperationState {
  readonly operationId?: string | undefined
  readonly syncStatus?: api.SyncStatus | undefined
  readonly syncDeleted?: boolean | undefined
  readonly syncPartial?: boolean | undefined
  readonly syncErrorCode?: number | string | undefined
  readonly syncError?: string | undefined
  readonly blockingOperationId?: string | undefined
  /** Its copy of the written event. */
  readonly event?: CalendarEvent | undefined
}

export interface OperationQuery {
  readonly provider: ExternalProvider
  readonly operationId: string
  readonly operationAction?: api.OperationAction
}

function toState(record: api.ServerOperation, serverEvent: ServerEvent | undefined): OperationState {
  const event = (serverEvent && mapServerCalendarEvent(serverEvent)) ?? undefined
  // Blank text counts as missing: '  ' becomes undefined, so the ?? chains below move on to the
  // next source.
  const text = (value: string | undefined) => value?.trim() || undefined
  // A syncDeleted of false in the record stands against the event, but a syncPartial of false does
  // not, since || lets the event's value through. A status is compared trimmed and in lower case,
  // so ' Synced ' is found as 'synced', and one that is not listed falls back to the event's.
  return {
    operationId: text(record.operationId) ?? event?.operationId,
    syncStatus:
      api.SYNC_STATUSES.find((status) => status === record.syncStatus?.trim().toLowerCase()) ?? event?.syncStatus,
    syncDeleted: record.syncDeleted ?? event?.syncDeleted,
    syncPartial: record.syncPartial || event?.syncPartial,
    syncErrorCode: record.syncErrorCode ?? event?.syncErrorCode,
    syncError: text(record.syncError) ?? event?.syncError,
    blockingOperationId: text(record.blockingOperationId) ?? text(record.rootOperationId) ?? event?.blockingOperationId,
    event,
  }
}

/** The backend's service for calendars of other companies. */
export function createExternalCalendarApi(token: string) {
  return {
    /** Null when the backend has nothing to say: then the write is through. */
    async upsertEvent(body: api.ExternalEventRequest): Promise<OperationState | null> {
      const event = await callBackend(api.upsertExternalEvent, { token, domain, body })
      return event ? toState(event, event) : null
    },

    async deleteEvent(body: api.ExternalDeleteRequest): Promise<OperationState | null> {
      const operation = await callBackend(api.deleteExternalEvent, { token, domain, body })
      return operation ? toState(operation, undefined) : null
    },

    async queryOperation(body: OperationQuery, signal?: AbortSignal): Promise<OperationState> {
      // Questions are repeated, so that one failure is nothing to report.
      const reportErrors = (error: unknown) => getBusinessCode(error) === undefined && !isTransientFailure(error)
      // Only an error that has no business code and is not transient either gets reported.
      const operation = await callBackend(api.queryExternalOperation, { token, domain, body, signal, reportErrors })
      return toState(operation, operation.event)
    },
  }
}

export type ExternalCalendarApi = ReturnType<typeof createExternalCalendarApi>

function isTransientFailure(error: unknown): boolean {
  // A 503 or a 429 is transient and a 404 is not; an Error of another kind, such as fetch's
  // TypeError, is transient as well.
  return error instanceof HttpError ? error.status >= 500 || error.status === 429 : error instanceof Error
}
