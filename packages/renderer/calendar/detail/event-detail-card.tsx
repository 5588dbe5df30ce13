import { Link } from '@tanstack/react-router'
import { untitledNameOf } from '#renderer/data/notes/note-display-title'
import { useStore } from '#renderer/foundation/browser/use-store'
import {
  InterfaceIconCalendar,
  InterfaceIconLock,
  InterfaceIconMapPin,
  InterfaceIconNote,
  InterfaceIconNotifications,
  InterfaceIconPencil,
  InterfaceIconRepeat,
  InterfaceIconTextLines,
  InterfaceIconTrash,
} from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/calendar'
import { CardCloseButton, CardIconButton, CardRow, CardSection, FloatingCard } from '../cards/floating-card'
import { ZoneTime } from '../cards/zone-time'
import { eventToFormValues } from '../editor/editor-form'
import { OWN_CALENDAR } from '../editor/writable-calendars'
import { colorStyle, eventTitle } from '../event-look'
import type { CalendarAccount } from '../model/calendar-account'
import { type CalendarEvent, PROVIDER_NAMES } from '../model/calendar-event'
import { eventTimeZone, occurrenceDay, providerOf } from '../model/event-identity'
import { useCalendarSession } from '../page/calendar-session'
import { describeRecurrenceRule } from '../series/describe-rule'
import { lockOf } from '../sync/sync-overlay'
import { reminderText, scheduleText } from '../time-texts'
import { buildEventDetailStatus } from './event-detail-status'
import { EventLocationRow, LinkedText } from './event-location-row'
import { EventSyncFailureRow } from './event-sync-failure-row'
import { buildEventLocationView, splitLinks } from './location-view'
import { resolveEventReadOnlyState } from './read-only-state'
import { useEventDetailBinding } from './use-event-detail-binding'
import { useEventSyncFailure } from './use-event-sync-failure'

interface EventDetailHostProps {
  events: readonly CalendarEvent[]
  accounts: readonly CalendarAccount[]
}

export function EventDetailHost({ events, accounts }: EventDetailHostProps) {
  const binding = useEventDetailBinding(events)
  if (binding === null) return null
  const { card, event } = binding
  return <EventDetailCard key={card.key} event={event} anchor={card.anchor} accounts={accounts} />
}

function EventDetailCard({
  event,
  anchor,
  accounts,
}: {
  event: CalendarEvent
  anchor: DOMRect
  accounts: readonly CalendarAccount[]
}) {
  const { cards, events, tracker } = useCalendarSession()
  const lock = lockOf(event, useStore(tracker.snapshot))
  const state = resolveEventReadOnlyState(event, accounts, lock)
  const recovery = useEventSyncFailure(event)
  const { readOnly, readOnlyNotice, syncFailureNotice } = buildEventDetailStatus(event, state, recovery.syncFailure)
  return (
    <FloatingCard
      label={eventTitle(event)}
      className="max-h-[min(30rem,var(--calendar-card-height))] w-80"
      getAnchor={() => anchor}
      onEscape={cards.closeDetail}
      onOutsidePress={({ isEmptyDaySpace, consume }) => {
        if (isEmptyDaySpace) consume()
        cards.closeDetail()
      }}
    >
      <header className="grid grid-cols-[1rem_1fr_auto] items-start gap-x-3 ps-4 pe-2.5 pt-3 pb-3.5">
        <span style={colorStyle(event)} className="mx-px mt-1.25 size-3.5 rounded-full bg-(--cal-accent)" />
        <h2 className="text-lg font-semibold wrap-anywhere">{eventTitle(event)}</h2>
        <div className="flex">
          {!readOnly && (
            <>
              <CardIconButton
                label={m.calendarEditEvent()}
                onClick={() => cards.openEditor(eventToFormValues(event), event)}
              >
                <InterfaceIconPencil />
              </CardIconButton>
              <CardIconButton label={m.calendarDeleteEvent()} onClick={() => void events.remove(event)}>
                <InterfaceIconTrash />
              </CardIconButton>
            </>
          )}
          <CardCloseButton onClick={cards.closeDetail} />
        </div>
        <p className="col-span-2 col-start-2 mt-0.5 text-muted-foreground">{scheduleText(event.schedule)}</p>
        <ZoneTime schedule={event.schedule} timeZone={eventTimeZone(event)} className="col-span-2 col-start-2" />
      </header>
      <EventFacts event={event} calendarName={state.calendarName} readOnlyNotice={readOnlyNotice} />
      {recovery.syncFailure && syncFailureNotice && (
        <EventSyncFailureRow
          syncFailure={recovery.syncFailure}
          notice={syncFailureNotice}
          isPending={recovery.isSyncRecoveryPending}
          onCancel={recovery.onCancelSyncFailure}
          onRefresh={recovery.onRefreshSyncFailure}
          onReconcileCancel={recovery.onReconcileCancelSyncFailure}
        />
      )}
      <LinkedNotes notes={event.linkedNotes} />
    </FloatingCard>
  )
}

interface EventFactsProps {
  event: CalendarEvent
  calendarName: string | undefined
  readOnlyNotice: string | null
}

function EventFacts({ event, calendarName, readOnlyNotice }: EventFactsProps) {
  const { recurrenceRule, recurrenceInSubset, reminderMinutes, remark } = event
  const provider = providerOf(event)
  const locationView = buildEventLocationView(event)
  const ruleContext = { recurrenceInSubset, fallbackDay: occurrenceDay(event), timeZone: eventTimeZone(event) }
  return (
    <CardSection>
      {recurrenceRule && (
        <CardRow icon={<InterfaceIconRepeat />}>{describeRecurrenceRule(recurrenceRule, ruleContext)}</CardRow>
      )}
      {locationView && (
        <CardRow icon={<InterfaceIconMapPin />}>
          <EventLocationRow locationView={locationView} />
        </CardRow>
      )}
      <CardRow icon={<InterfaceIconCalendar />}>
        {calendarName ?? OWN_CALENDAR.name}
        {provider && <span className="text-muted-foreground">· {PROVIDER_NAMES[provider]}</span>}
      </CardRow>
      {reminderMinutes !== undefined && (
        <CardRow icon={<InterfaceIconNotifications />}>{reminderText(reminderMinutes)}</CardRow>
      )}
      {remark && (
        <CardRow icon={<InterfaceIconTextLines />}>
          <p className="py-1 wrap-anywhere whitespace-pre-wrap">
            <LinkedText segments={splitLinks(remark)} />
          </p>
        </CardRow>
      )}
      {readOnlyNotice && (
        <CardRow icon={<InterfaceIconLock />}>
          <p className="py-1 text-muted-foreground">{readOnlyNotice}</p>
        </CardRow>
      )}
    </CardSection>
  )
}

function LinkedNotes({ notes = [] }: { notes: CalendarEvent['linkedNotes'] }) {
  if (notes.length === 0) return null
  return (
    <CardSection>
      {notes.map(({ noteId, title, audioDuration }) => (
        <CardRow key={noteId} icon={<InterfaceIconNote />}>
          <Link
            to="/boards/$noteId"
            params={{ noteId }}
            className="truncate rounded-xs font-serif text-sm font-semibold outline-ring hover:underline focus-visible:outline-2"
          >
            {title?.trim() || untitledNameOf(audioDuration)}
          </Link>
        </CardRow>
      ))}
    </CardSection>
  )
}
