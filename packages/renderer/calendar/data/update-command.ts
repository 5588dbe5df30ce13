import { addDays, daysBetween } from '#shared/calendar-domain/day'
import {
  type CalendarEvent,
  type CalendarEventDraft,
  type CalendarEventPatch,
  withoutUndefined,
} from '../model/calendar-event'
import { occurrenceDay, resolveOccurrenceKey, scheduleDay } from '../model/event-identity'
import { realignRecurrenceRule, retargetRecurrenceRule } from '../series/realign-rule'
import { alignSeriesSchedule, endsSeries } from '../series/series-patch'
import type { EventTarget } from './calendar-api'

export interface UpdateCommand {
  /** What is sent. */
  readonly localTarget: CalendarEventDraft & EventTarget
  /** What is shown until the backend has answered. */
  readonly optimisticPatch: CalendarEventPatch
}

export interface UpdateOptions {
  /** The event was dragged: every day of its rule moves along. */
  readonly retarget?: boolean
}

export function buildUpdateCommand(
  cached: CalendarEvent,
  patch: CalendarEventPatch,
  { retarget = false }: UpdateOptions = {},
): UpdateCommand {
  const { editScope } = patch
  const occurrenceKey = patch.occurrenceKey ?? (editScope && resolveOccurrenceKey(cached))
  const edited = patch.schedule ?? cached.schedule
  const recurrenceRule =
    editScope === 'single' ? undefined : (patch.recurrenceRule ?? movedRule(cached, patch, retarget))
  const optimisticPatch = withoutUndefined({ ...patch, occurrenceKey, recurrenceRule })
  const movesWholeSeries = editScope === 'all' && occurrenceKey !== undefined && !endsSeries(patch)
  const schedule = movesWholeSeries ? alignSeriesSchedule(cached.schedule, edited, occurrenceKey) : edited
  return { optimisticPatch, localTarget: { ...cached, ...optimisticPatch, schedule } }
}

/** The rule that follows an edit to another day. Undefined when the stored one stays. */
function movedRule(cached: CalendarEvent, patch: CalendarEventPatch, retarget: boolean): string | null | undefined {
  const { recurrenceRule, recurrenceInSubset } = cached
  if (patch.recurrenceRule === null) return null
  if (!patch.schedule || !patch.editScope || !recurrenceRule || recurrenceInSubset === false) return undefined
  const shift = daysBetween(scheduleDay(cached.schedule), scheduleDay(patch.schedule))
  const oldDay = occurrenceDay(cached)
  const newDay = patch.editScope === 'all' ? addDays(oldDay, shift) : scheduleDay(patch.schedule)
  const rule = (retarget ? retargetRecurrenceRule : realignRecurrenceRule)(recurrenceRule, oldDay, newDay)
  return rule === recurrenceRule ? undefined : rule
}
