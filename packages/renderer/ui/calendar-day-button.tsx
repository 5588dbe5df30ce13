/*
 * Draws one day of a date picker as a ghost Button. The picker's modifiers become data attributes,
 * which the classes in DAY match to colour a single day or the start, middle and end of a range,
 * and an effect moves the real focus to the day that the modifiers mark as focused.
 */
import { type ComponentProps, useEffect, useRef } from 'react'
import type { DayButton } from 'react-day-picker'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { Button } from './button'
import { joinClassNames } from './join-class-names'

/**
 * A range of one day is both start and end, and each of these squares off one side. The selector
 * that asks for both is more specific, so it rounds all the corners again.
 */
const DAY = [
  'aspect-square size-auto w-full min-w-(--cell-size) rounded-md p-0 text-xs font-normal text-foreground tabular-nums',
  'data-[selected-single=true]:bg-primary data-[selected-single=true]:text-primary-foreground',
  'data-[range-start=true]:rounded-e-none data-[range-start=true]:bg-primary data-[range-start=true]:text-primary-foreground',
  'data-[range-end=true]:rounded-s-none data-[range-end=true]:bg-primary data-[range-end=true]:text-primary-foreground',
  'data-[range-middle=true]:rounded-none data-[range-middle=true]:bg-accent data-[range-middle=true]:text-accent-foreground',
  'data-[range-start=true]:data-[range-end=true]:rounded-md',
  'outline-ring/55 focus-visible:relative focus-visible:z-1 focus-visible:outline-3 focus-visible:outline-offset-0',
].join(' ')

/** One day of the date picker. The day that the picker's keyboard navigation reaches takes the focus. */
export function CalendarDayButton({ day, modifiers, className, ...props }: ComponentProps<typeof DayButton>) {
  const ref = useRef<HTMLButtonElement>(null)
  // Depends on the modifier alone, so a render for another reason does not pull the focus back to
  // this day.
  useEffect(() => {
    if (modifiers.focused) ref.current?.focus()
  }, [modifiers.focused])

  // Days of a range can be selected too. A selected day with range_middle gets
  // data-selected-single="false", so the single-day colours stay off it.
  const isInRange = modifiers.range_start || modifiers.range_end || modifiers.range_middle
  return (
    <Button
      ref={ref}
      variant="ghost"
      size="icon"
      data-day={day.date.toLocaleDateString(getCurrentLocale())}
      data-selected-single={Boolean(modifiers.selected && !isInRange)}
      data-range-start={Boolean(modifiers.range_start)}
      data-range-end={Boolean(modifiers.range_end)}
      data-range-middle={Boolean(modifiers.range_middle)}
      className={joinClassNames(DAY, className)}
      {...props}
    />
  )
}
