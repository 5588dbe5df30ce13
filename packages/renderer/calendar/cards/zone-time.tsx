import { getCurrentLocale } from '#renderer/messages/current-locale'
import { otherZoneName } from '#renderer/messages/date-texts'
import type { CalendarEventSchedule } from '../model/calendar-event'
import { rangeTextIn } from '../time-texts'

interface ZoneTimeProps {
  schedule: CalendarEventSchedule
  timeZone: string | undefined
  className?: string
}

/** The time in the event's own zone, in which its series repeats, where the clocks there show another one. */
export function ZoneTime({ schedule, timeZone, className = '' }: ZoneTimeProps) {
  if (schedule.kind === 'allDay' || timeZone === undefined) return null
  const name = otherZoneName(timeZone, Date.parse(schedule.startUtc), getCurrentLocale())
  if (name === undefined) return null
  return (
    <p className={`${className} text-xs text-muted-foreground`}>
      {rangeTextIn(timeZone, schedule)} {name}
    </p>
  )
}
