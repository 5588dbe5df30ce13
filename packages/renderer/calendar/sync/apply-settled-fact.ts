import type { CalendarEvent } from '../model/calendar-event'
import { isPreview } from '../model/event-identity'
import { markEventSynced } from '../model/writability'
import { applyExternalUpdate, rewriteEvents, type WrittenUpdate } from './rewrite-events'
import { removeTarget } from './sync-overlay'
import { belongsToSeries, type ExternalTarget, isSameCreatedEvent } from './sync-snapshot'

interface FactBase extends ExternalTarget {
  readonly operationId: string
}

/** What a settled write means for the events in the cache, until they are fetched again. */
export type SettledFact =
  | (FactBase & { readonly kind: 'delete' })
  | (FactBase & { readonly kind: 'create'; readonly event: CalendarEvent })
  | (FactBase &
      WrittenUpdate & {
        readonly kind: 'update'
        readonly keepSeriesPreview: boolean
        readonly syncPartial?: boolean | undefined
      })

export function applySettledFact(events: readonly CalendarEvent[], fact: SettledFact): readonly CalendarEvent[] {
  const { operationId } = fact
  const isOfWrite = (event: CalendarEvent) => event.source === fact.provider && event.operationId === operationId
  if (fact.kind === 'delete') {
    const left = rewriteEvents(events, (event) => (isOfWrite(event) ? [] : event))
    return rewriteEvents(removeTarget(left, fact), (event) =>
      belongsToSeries(event, fact) ? markEventSynced(event) : event,
    )
  }
  if (fact.kind === 'create') {
    const created = markEventSynced(fact.event)
    const index = events.findIndex((event) => isSameCreatedEvent(event, created))
    return index === -1 ? [...events, created] : events.with(index, created)
  }

  const { syncPartial, editScope, serverEvent } = fact
  const isPreviewed = fact.keepSeriesPreview || (serverEvent !== undefined && isPreview(serverEvent))
  const preview = (event: CalendarEvent) =>
    isPreviewed && !event.recurrencePreview ? { ...event, recurrencePreview: true } : event
  return applyExternalUpdate(events, fact, {
    written: (event) => preview({ ...markEventSynced(event, syncPartial), operationId }),
    others(event, isMember) {
      if (isOfWrite(event)) return preview(markEventSynced(event, syncPartial))
      if (!isMember) return event
      const synced = markEventSynced(event)
      return editScope === 'following' ? synced : preview(synced)
    },
  })
}
