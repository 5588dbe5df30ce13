import { useState } from 'react'
import type { DateRange } from 'react-day-picker'
import { InterfaceIconCalendar } from '#renderer/icons/interface-icons'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { mediumDate } from '#renderer/messages/date-texts'
import * as m from '#renderer/messages/usage'
import { Button } from '#renderer/ui/button'
import { Calendar } from '#renderer/ui/calendar'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { localDayOf } from '#shared/calendar-domain/day'
import type { UsageRange } from './usage-range'

function toDates(range: UsageRange): DateRange | undefined {
  if (range.kind !== 'days') return undefined
  return { from: new Date(`${range.from}T00:00`), to: new Date(`${range.to}T00:00`) }
}

interface UsageRangePickerProps {
  readonly range: UsageRange
  readonly onRangeChange: (range: UsageRange) => void
}

/** For ranges that no preset covers. Shows the chosen days. */
export function UsageRangePicker({ range, onRangeChange }: UsageRangePickerProps) {
  const [isOpen, setOpen] = useState(false)
  /** The first day, while the second one is still to be chosen. */
  const [start, setStart] = useState<Date>()
  const locale = getCurrentLocale()
  const days =
    range.kind === 'days' && m.usageDays({ from: mediumDate(range.from, locale), to: mediumDate(range.to, locale) })

  function choose(day: Date): void {
    if (start === undefined) {
      setStart(day)
      return
    }
    const [from, to] = start <= day ? [start, day] : [day, start]
    onRangeChange({ kind: 'days', from: localDayOf(from), to: localDayOf(to) })
    setOpen(false)
  }

  return (
    <Popover
      open={isOpen}
      onOpenChange={(open) => {
        setStart(undefined)
        setOpen(open)
      }}
    >
      <PopoverTrigger asChild>
        <Button
          variant={days ? 'secondary' : 'ghost'}
          size={days ? 'default' : 'icon'}
          aria-label={days ? `${m.usageChooseDays()}: ${days}` : m.usageChooseDays()}
          data-tip={m.usageChooseDays()}
        >
          <InterfaceIconCalendar data-icon="inline-start" className="size-4" />
          {days}
        </Button>
      </PopoverTrigger>
      <PopoverContent align="end" aria-label={m.usageChooseDays()} className="w-auto p-3">
        <Calendar
          mode="range"
          autoFocus
          defaultMonth={toDates(range)?.to}
          disabled={{ after: new Date() }}
          selected={start === undefined ? toDates(range) : { from: start, to: start }}
          onSelect={(_, day) => choose(day)}
        />
        <p className="mt-2 text-xs text-muted-foreground">
          {start === undefined ? m.usageChooseFirstDay() : m.usageChooseLastDay()}
        </p>
      </PopoverContent>
    </Popover>
  )
}
