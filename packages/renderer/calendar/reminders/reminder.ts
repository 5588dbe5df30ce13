import type { Reminder } from '#shared/backend-api/calendar'

const UNIT_MINUTES = { week: 10_080, day: 1440, hour: 60, minute: 1 } as const

export function reminderToMinutes({ value, unit }: Reminder): number {
  return value * UNIT_MINUTES[unit]
}

/** In the largest unit that divides the minutes. */
export function reminderFromMinutes(minutes: number | null): {
  reminder: Reminder | null
  reminderMinutes: number | null
} {
  if (minutes === null) return { reminder: null, reminderMinutes: null }
  const count = Math.max(0, minutes)
  const unit =
    (['week', 'day', 'hour'] as const).find((name) => count > 0 && count % UNIT_MINUTES[name] === 0) ?? 'minute'
  return { reminder: { value: count / UNIT_MINUTES[unit], unit }, reminderMinutes: count }
}
