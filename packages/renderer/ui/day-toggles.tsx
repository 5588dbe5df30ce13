/*
 * Draws the toggle buttons for choosing weekdays or days of the month. The caller owns the choice:
 * a click works out the next list with toggle and hands it to onChange, and the buttons change
 * once the new list comes back as chosen.
 */
import type { ReactNode } from 'react'
import { localWeekdays, weekdayName } from '#renderer/messages/weekdays'
import { WEEKDAY_CODES, type WeekdayCode } from '#shared/calendar-domain/rrule'

const MONTH_DAYS = Array.from({ length: 31 }, (_, index) => index + 1)

interface DayTogglesProps<Day> {
  readonly chosen: readonly Day[]
  /** Gets the days in their order. The last chosen one stays chosen. */
  onChange(days: readonly Day[]): void
}

/** One button for each weekday on which something can repeat. */
export function WeekdayToggles({ chosen, onChange }: DayTogglesProps<WeekdayCode>) {
  // The buttons stand in the order of localWeekdays, but the reported list keeps the order of
  // WEEKDAY_CODES.
  return localWeekdays().map((code) => (
    <DayToggle
      key={code}
      name={weekdayName(code)}
      pressed={chosen.includes(code)}
      onClick={() => onChange(toggle(WEEKDAY_CODES, chosen, code))}
    >
      {weekdayName(code, 'narrow')}
    </DayToggle>
  ))
}

export function MonthDayToggles({ chosen, onChange }: DayTogglesProps<number>) {
  return MONTH_DAYS.map((day) => (
    <DayToggle key={day} pressed={chosen.includes(day)} onClick={() => onChange(toggle(MONTH_DAYS, chosen, day))}>
      {day}
    </DayToggle>
  ))
}

function toggle<Day>(days: readonly Day[], chosen: readonly Day[], toggled: Day): readonly Day[] {
  // Keeps a day that is either chosen or clicked, but not both. With 3 and 10 chosen, a click on 5
  // gives 3, 5, 10 and a click on 3 gives 10. Filtering the full list keeps the order and rules
  // out duplicates.
  const next = days.filter((day) => chosen.includes(day) !== (day === toggled))
  // A click on the only chosen day would leave nothing, so the old list is returned, and onChange
  // still runs with it.
  return next.length > 0 ? next : chosen
}

function DayToggle(props: { name?: string; pressed: boolean; onClick(): void; children: ReactNode }) {
  return (
    <button
      type="button"
      aria-label={props.name}
      aria-pressed={props.pressed}
      className="size-7 rounded-full bg-foreground/6 text-xs tabular-nums outline-offset-1 outline-ring hover:bg-foreground/10 focus-visible:outline-2 aria-pressed:bg-primary aria-pressed:text-primary-foreground"
      onClick={props.onClick}
    >
      {props.children}
    </button>
  )
}
