import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dateText } from '#renderer/messages/date-texts'
import { scheduleNoEnd } from '#renderer/messages/schedules'
import { Button } from '#renderer/ui/button'
import { Calendar } from '#renderer/ui/calendar'
import { type ScheduleDate, toLocalDate, toScheduleDate } from '../schedule-rrule'

const YEARS_AHEAD = 5

const monthShort = dateText({ month: 'short' })
const FORMATTERS = { formatMonthDropdown: (date: Date) => monthShort(date, getCurrentLocale()) }

interface ScheduleDayPickerProps {
  readonly value: ScheduleDate | null
  readonly today: ScheduleDate
  onChange(date: ScheduleDate): void
}

/** Days from today on. A chosen day that is farther away than the offered years extends them. */
export function ScheduleDayPicker({ value, today, onChange }: ScheduleDayPickerProps) {
  const selected = value === null ? undefined : toLocalDate(value)
  const firstDay = toLocalDate(today)
  return (
    <Calendar
      mode="single"
      required
      captionLayout="dropdown"
      selected={selected}
      today={firstDay}
      defaultMonth={selected ?? firstDay}
      startMonth={new Date(today.y, 0)}
      endMonth={new Date(Math.max(today.y + YEARS_AHEAD, value?.y ?? 0), 11)}
      disabled={{ before: firstDay }}
      formatters={FORMATTERS}
      onSelect={(date) => onChange(toScheduleDate(date))}
    />
  )
}

export function ScheduleUntilPicker({ onClear, ...picker }: ScheduleDayPickerProps & { onClear(): void }) {
  return (
    <div className="flex flex-col gap-2">
      <ScheduleDayPicker {...picker} />
      <Button variant="ghost" disabled={picker.value === null} onClick={onClear}>
        {scheduleNoEnd()}
      </Button>
    </div>
  )
}
