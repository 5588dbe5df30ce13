import { useState } from 'react'
import * as m from '#renderer/messages/calendar'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { colorStyle } from '../event-look'
import { EVENT_COLORS, type EventColor } from '../model/calendar-event'

const COLOR_NAMES: Record<EventColor, () => string> = {
  sky: m.calendarColorSky,
  emerald: m.calendarColorEmerald,
  orange: m.calendarColorOrange,
  red: m.calendarColorRed,
  violet: m.calendarColorViolet,
  gray: m.calendarColorGray,
}

const SWATCH = [
  'grid size-6 shrink-0 place-items-center rounded-full outline-ring focus-visible:outline-2 hover:bg-foreground/7',
  'before:size-3.5 before:rounded-full before:bg-(--cal-accent) aria-pressed:ring-2 aria-pressed:ring-(--cal-accent)',
].join(' ')

function swatchProps(color: EventColor) {
  const name = COLOR_NAMES[color]()
  return { 'aria-label': name, 'data-tip': name, className: SWATCH, style: colorStyle({ color }) }
}

export function EventColorPicker({ color, onChange }: { color: EventColor; onChange: (color: EventColor) => void }) {
  const [isOpen, setOpen] = useState(false)
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger data-testid="event-color-trigger" {...swatchProps(color)} />
      <PopoverContent align="start" aria-label={COLOR_NAMES[color]()} className="flex w-auto gap-1.5 p-2">
        {EVENT_COLORS.map((option) => (
          <button
            key={option}
            type="button"
            data-color={option}
            aria-pressed={option === color}
            onClick={() => {
              onChange(option)
              setOpen(false)
            }}
            {...swatchProps(option)}
          />
        ))}
      </PopoverContent>
    </Popover>
  )
}
