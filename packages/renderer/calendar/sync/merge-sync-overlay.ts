/*
 * Lays the state of open, settled and failed writes over the fetched events and joins them with
 * the local ones. External events pass through a chain in which each step works on the result of
 * the one before, from settled operations and the removal of copies to intents, failures, previews
 * and accounts. Local events get only the settled operations and, where needed, the removal of
 * copies.
 */
import type { DayRange } from '#shared/calendar-domain/day'
import type { CalendarAccount } from '../model/calendar-account'
import type { CalendarEvent } from '../model/calendar-event'
import { clientTargetId, isPreview, isTemporaryId, rawEventId } from '../model/event-identity'
import {
  applyAccountState,
  applyActiveIntents,
  applyFailedOverlays,
  applySettledOperations,
  expandPendingSeries,
  propagateSeriesPreview,
} from './sync-overlay'
import { EMPTY_SNAPSHOT, normalizeCalendarId, type SyncSnapshot } from './sync-snapshot'

interface OverlaySources {
  readonly localEvents: readonly CalendarEvent[]
  readonly externalEvents: readonly CalendarEvent[]
  readonly accounts?: readonly CalendarAccount[]
  readonly syncSnapshot?: SyncSnapshot
  readonly range: DayRange
}

/** The one list that the views show. Returns the local list itself when there is nothing to add. */
export function mergeSyncOverlay(sources: OverlaySources): readonly CalendarEvent[] {
  const { accounts = [], syncSnapshot = EMPTY_SNAPSHOT, range } = sources
  const { activeIntents, failedOverlays, settledOperations, cancelledOperationIds } = syncSnapshot
  const settled = applySettledOperations(sources.localEvents, syncSnapshot)
  // Without a deletion or a client id there is nothing to merge, and the merging, which builds a
  // new array, is skipped.
  const hasTwins = settled.some(({ syncDeleted, clientEventId }) => syncDeleted || clientEventId)
  const local = hasTwins ? mergeCopies(settled) : settled
  if (sources.externalEvents.length + activeIntents.length + failedOverlays.length === 0) return local

  // Own events are many and have no part in what follows.
  const localIds = new Set(local.map(clientTargetId))
  const external = applySettledOperations(sources.externalEvents, syncSnapshot)
  // An external event that is in the local list too is left out; the local one is shown.
  const unique = mergeCopies(external.filter((event) => !localIds.has(clientTargetId(event))))
  const written = applyActiveIntents(expandPendingSeries(unique, settledOperations, range), activeIntents, range)
  const shown = applyFailedOverlays(written, failedOverlays, cancelledOperationIds)
  const events = propagateSeriesPreview(shown, settledOperations)
  return [...local, ...(accounts.length > 0 ? applyAccountState(events, accounts, syncSnapshot) : events)]
}

const scoped = ({ source = 'app', calendarId }: CalendarEvent, id: string) =>
  `${source}|${normalizeCalendarId(calendarId)}|${id}`

/**
 * The occurrence key keeps two occurrences with the same raw id apart.
 */
const identityOf = (event: CalendarEvent) => scoped(event, `${rawEventId(event.id)}@${event.occurrenceKey ?? ''}`)

/** Keeps one copy of each event, at the place of its first one. */
function mergeCopies(events: readonly CalendarEvent[]): CalendarEvent[] {
  const kept: CalendarEvent[] = []
  const indexes = new Map<string, number>()

  function register(event: CalendarEvent, index: number): void {
    const target = clientTargetId(event)
    const keys = [target, identityOf(event), scoped(event, target)]
    if (event.clientEventId !== undefined) keys.push(scoped(event, event.clientEventId))
    for (const key of keys) indexes.set(key, index)
  }

  for (const event of events) {
    // A deleted event registers no keys, so it cannot displace a later copy.
    if (event.syncDeleted) continue
    const { clientEventId } = event
    const target = clientTargetId(event)
    // The narrow keys come first; the bare target, tried last, also finds a copy from another
    // source or calendar.
    const index =
      (clientEventId === undefined ? undefined : indexes.get(scoped(event, clientEventId))) ??
      indexes.get(scoped(event, target)) ??
      indexes.get(identityOf(event)) ??
      indexes.get(target)
    const twin = index === undefined ? undefined : kept[index]
    if (index === undefined || twin === undefined) {
      register(event, kept.push(event) - 1)
    } else if (replaces(event, twin)) {
      kept[index] = event
      // Adds the new copy's keys; those of the old one still lead to the same place.
      register(event, index)
    }
  }
  return kept
}

/** The backend's copy wins over one that this page made up. */
function replaces(event: CalendarEvent, twin: CalendarEvent): boolean {
  // If just one of the two is temporary, that one gives way, whichever came first.
  if (isTemporaryId(event.id) !== isTemporaryId(twin.id)) return isTemporaryId(twin.id)
  if (isPreview(event) !== isPreview(twin)) return isPreview(twin)
  // Otherwise the later copy wins only when a client id ties the two together; if not, the first
  // one stays.
  return isSameClientWrite(event, twin)
}

function isSameClientWrite(event: CalendarEvent, twin: CalendarEvent): boolean {
  const { clientEventId } = event
  const namesTwin = clientEventId !== undefined && [twin.id, twin.clientEventId].includes(clientEventId)
  return namesTwin || twin.clientEventId === event.id
}
