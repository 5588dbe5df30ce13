import { bothTexts, joinTexts } from '#renderer/data/merge/merge-texts'
import { isAnswerLost } from '#renderer/foundation/changes/send-change'
import { classifyRequestError } from '#renderer/foundation/errors/classify-request-error'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import * as m from '#renderer/messages/calendar'
import { calendarFailureBlocked } from '#renderer/messages/calendar-sync'
import { requestTextChanged } from '#renderer/messages/request-errors'
import { uiUndo } from '#renderer/messages/ui'
import { toastApi } from '#renderer/ui/toast-api'
import { API_CODE } from '#shared/backend-api/codes'
import type { CardState, EditorCard } from '../cards/card-state'
import { CalendarVersionConflictError } from '../data/calendar-api'
import type { CalendarMutations, SaveResult } from '../data/calendar-mutations'
import { BlockedWriteError } from '../data/external-mutations'
import type { SentEvents } from '../data/sent-events'
import { dragToSchedule, type EventDrag } from '../drag/grid-interaction'
import {
  buildEventDraftFromForm,
  buildEventPatchFromForm,
  type CalendarEditorForm,
  createEditorForm,
  eventToFormValues,
  isFormDirty,
} from '../editor/editor-form'
import { isRecurrenceChanged, setDraftRecurrence } from '../editor/form-changes'
import { type CalendarEvent, type CalendarEventDraft, PROVIDER_NAMES } from '../model/calendar-event'
import { eventTimeZone, isRecurring, providerOf } from '../model/event-identity'
import type { ScopeChooser } from '../series/scope-chooser'
import { timeRangeText } from '../time-texts'
import { dismissToast, FAILURE_ID, showToast } from '../toast/toast-store'

interface EventActionsOptions {
  readonly mutations: CalendarMutations
  readonly cards: CardState
  readonly scopeChooser: ScopeChooser
  readonly sentEvents: SentEvents
}

/** What the user does to events: each action asks for the scope of a series, writes, and tells the outcome. */
export function createEventActions({ mutations, cards, scopeChooser, sentEvents }: EventActionsOptions) {
  /** The editor closes at once, and comes back with the user's text if the save fails. Without an answer, it waits. */
  async function closeAndReport(
    card: EditorCard,
    save: (onTaken: () => void) => Promise<SaveResult>,
    successText: string,
  ): Promise<void> {
    if (card.isUnsaved) dismissToast(FAILURE_ID)
    // Sent twice, an edit could split a series twice.
    const unsaved = { ...card, isUnsaved: true, isUnanswered: !card.edited || !isRecurring(card.edited) }
    const endHold = cards.holdForSave(unsaved)
    const saved = save(endHold)
    cards.closeCard(card)
    const error = await saved.then(
      () => undefined,
      (reason: unknown) => reason,
    )
    if (unsaved.isUnanswered && canRepeat(error, card)) {
      cards.restoreEditor(unsaved)
    } else if (!(await report(saved, successText, m.calendarSaveFailed()))) {
      cards.restoreEditor(isEventGone(error) ? asNewEvent(card.form) : { ...unsaved, isUnanswered: false })
    }
    endHold()
  }

  /** Null when another device has changed the same line. The editor then has both texts. */
  function joinRemark(card: EditorCard, cached: CalendarEvent): string | null {
    const { form, initial } = card
    const stored = eventToFormValues(cached).remark
    if (form.remark === initial.remark) return form.remark
    const joined = joinTexts(initial.remark, form.remark, stored)
    if (joined === null) {
      const both = { ...form, remark: bothTexts(form.remark, stored) }
      cards.editor.set({ ...card, form: both, initial: { ...initial, remark: stored } })
      showToast(requestTextChanged(), { tone: 'info' })
    }
    return joined
  }

  function create(card: EditorCard, draft: CalendarEventDraft): void {
    const { sent = [] } = card
    async function save(onTaken: () => void): Promise<SaveResult> {
      const isStored = sent.length > 0 && (await sentEvents.settle(sent, draft))
      return isStored ? 'saved' : mutations.create(draft, onTaken)
    }
    void closeAndReport({ ...card, sent: sentEvents.add(sent, draft) }, save, m.calendarCreated())
  }

  /** An event that cannot be created again is nowhere but in the editor. */
  function restore(event: CalendarEvent): void {
    const card = asNewEvent(eventToFormValues(event))
    const { schedule } = event
    create(card, { ...buildEventDraftFromForm(card.form), schedule, timezone: eventTimeZone(event) })
  }

  return {
    /** `cached` is the edited event as it is shown now. Returns false when the editor stays open. */
    async save(card: EditorCard, cached: CalendarEvent | undefined): Promise<boolean> {
      const { form, initial } = card
      if (form.editEventId === undefined) {
        create(card, buildEventDraftFromForm(form))
        return true
      }
      if (!isFormDirty(form, initial)) {
        cards.closeEditor()
        return true
      }
      if (cached === undefined) {
        showToast(m.calendarEventGone(), { tone: 'error' })
        cards.editor.set({ ...asNewEvent(form), key: card.key })
        return false
      }
      const remark = joinRemark(card, cached)
      if (remark === null) return false
      const recurrenceChanged = isRecurrenceChanged(form)
      const colorChanged = form.color !== initial.color
      const scope = await scopeChooser.ask({ mode: 'edit', target: cached, recurrenceChanged, colorChanged })
      if (scope === null) return false
      const patch = { ...buildEventPatchFromForm({ ...form, remark }, initial), ...scope }
      const edited = { ...card, edited: cached }
      void closeAndReport(edited, (onTaken) => mutations.update(cached, patch, onTaken), m.calendarUpdated())
      return true
    },

    async remove(event: CalendarEvent): Promise<void> {
      const scope = await scopeChooser.ask({ mode: 'delete', target: event })
      if (scope === null) return
      cards.closeDetail()
      // A deletion in a series was just confirmed.
      const undo = providerOf(event) || isRecurring(event) ? undefined : () => restore(event)
      await report(mutations.remove(event, scope), m.calendarDeleted(), m.calendarDeleteFailed(), undo)
    },

    /** Resolves when the drop was given up or is shown. */
    async drop(drag: EventDrag): Promise<void> {
      const schedule = dragToSchedule(drag)
      const scope = schedule && (await scopeChooser.ask({ mode: 'edit', target: drag.event }))
      if (schedule === null || scope === null) return
      const isResize = drag.phase === 'resizing' && schedule.kind === 'timed'
      const saved = mutations.update(drag.event, { schedule, ...scope })
      const text = isResize ? m.calendarResized({ range: timeRangeText(schedule) }) : m.calendarUpdated()
      void report(saved, text, m.calendarSaveFailed())
    },
  }
}

/** An event that is no longer there can be saved once more, by itself. */
function asNewEvent(form: CalendarEditorForm): EditorCard {
  const rule = isRecurrenceChanged(form) ? form.recurrenceRule : ''
  const fresh = { ...setDraftRecurrence(form, rule), editEventId: undefined, baseline: undefined }
  return { form: fresh, initial: createEditorForm({ day: form.day }), key: 0, isUnsaved: true }
}

async function report(
  saved: Promise<SaveResult>,
  successText: string,
  failureText: string,
  undo?: () => void,
): Promise<boolean> {
  try {
    const result = await saved
    // The sync tracker tells how a write goes on that the provider still has to confirm.
    if (result === 'followed') return true
    if (result === 'refused') return false
    if (result === 'reminder-pending') showToast(m.calendarReminderPending(), { tone: 'info' })
    else if (undo) toastApi.success(successText, { action: { label: uiUndo(), run: undo } })
    else showToast(successText)
    return true
  } catch (error) {
    showToast(describeFailure(error) ?? failureText, { tone: 'error', id: FAILURE_ID })
    return false
  }
}

function describeFailure(error: unknown): string | undefined {
  if (error instanceof CalendarVersionConflictError) return m.calendarConflict()
  if (error instanceof BlockedWriteError) return calendarFailureBlocked({ provider: PROVIDER_NAMES[error.provider] })
  return isEventGone(error) ? m.calendarEventGone() : undefined
}

/** Whether a save can still succeed as it is. A backend that can be reached, and fails at it twice, has refused it. */
function canRepeat(error: unknown, { isUnanswered }: EditorCard): boolean {
  const { type, statusCode } = classifyRequestError(error)
  return statusCode === 401 || (isAnswerLost(error) && (!isUnanswered || type === 'network'))
}

const isEventGone = (error: unknown) => getBusinessCode(error) === API_CODE.eventGone
