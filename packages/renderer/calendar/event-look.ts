import type { CSSProperties } from 'react'
import * as m from '#renderer/messages/calendar'
import type { CalendarEvent } from './model/calendar-event'
import { startTimeText } from './time-texts'
import './calendar.css'

export type EventColoring = Pick<CalendarEvent, 'color' | 'colorHex'>

/** The variables that the class `cal-color` and its descendants draw with. */
export function colorStyle({ color, colorHex }: EventColoring): CSSProperties & Record<`--${string}`, string> {
  return {
    '--cal-accent': colorHex ?? `var(--event-${color})`,
    '--cal-text': colorHex ? `color-mix(in oklab, ${colorHex} 45%, var(--foreground))` : `var(--event-${color}-text)`,
  }
}

export function eventTitle({ title }: { readonly title: string }): string {
  return title.trim() || m.calendarUntitled()
}

export function eventLabel(event: CalendarEvent): string {
  return `${eventTitle(event)}, ${event.schedule.kind === 'timed' ? startTimeText(event.schedule) : m.calendarAllDay()}`
}

/** A data attribute that is either there or not. */
export function flag(isSet: boolean | undefined): '' | undefined {
  return isSet ? '' : undefined
}
