import { type KeyboardEvent, useId, useLayoutEffect, useRef } from 'react'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dateText } from '#renderer/messages/date-texts'
import * as m from '#renderer/messages/schedules'
import type { AppLocale } from '#shared/identity/app-locale'
import type { TimeOfDay } from '../schedule-event'

const HOURS = Array.from({ length: 24 }, (_, hour) => hour)
const MINUTES = Array.from({ length: 60 }, (_, minute) => minute)
const ROW_PX = 28

const hourOnly = dateText({ hour: 'numeric' })
const twoDigits = (value: number) => String(value).padStart(2, '0')

/** Languages that count to twelve need the half of the day: "4 PM". */
function hourNames(locale: AppLocale): (hour: number) => string {
  const { hour12 } = new Intl.DateTimeFormat(locale, { hour: 'numeric' }).resolvedOptions()
  return hour12 ? (hour) => hourOnly(new Date(2001, 0, 1, hour), locale) : twoDigits
}

interface ScheduleTimePickerProps {
  readonly value: TimeOfDay
  readonly reducedMotion: boolean
  onChange(time: TimeOfDay): void
}

export function ScheduleTimePicker({ value, onChange, ...motion }: ScheduleTimePickerProps) {
  return (
    <div className="flex justify-center gap-2">
      <WheelColumn
        {...motion}
        label={m.scheduleHour()}
        values={HOURS}
        value={value.hour}
        nameOf={hourNames(getCurrentLocale())}
        onChange={(hour) => onChange({ ...value, hour })}
      />
      <WheelColumn
        {...motion}
        label={m.scheduleMinute()}
        values={MINUTES}
        value={value.minute}
        nameOf={twoDigits}
        onChange={(minute) => onChange({ ...value, minute })}
      />
    </div>
  )
}

interface WheelColumnProps {
  readonly label: string
  readonly values: readonly number[]
  readonly value: number
  readonly reducedMotion: boolean
  nameOf(value: number): string
  onChange(value: number): void
}

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1, PageUp: -5, PageDown: 5 }

/** The value in the middle is the chosen one. It is turned by scrolling, clicking and with the arrow keys. */
function WheelColumn({ label, values, value, reducedMotion, nameOf, onChange }: WheelColumnProps) {
  const id = useId()
  const list = useRef<HTMLDivElement>(null)
  /** The list follows a click or a key, and what it passes on its way is not chosen. */
  const isFollowing = useRef(false)
  const isPlaced = useRef(false)

  useLayoutEffect(() => {
    const top = value * ROW_PX
    if (list.current === null || Math.abs(list.current.scrollTop - top) < 1) return
    const isSmooth = isPlaced.current && !reducedMotion
    isFollowing.current = isSmooth
    isPlaced.current = true
    list.current.scrollTo({ top, behavior: isSmooth ? 'smooth' : 'instant' })
  }, [value, reducedMotion])

  function chooseShown({ scrollTop }: HTMLElement): void {
    const shown = values[Math.round(scrollTop / ROW_PX)]
    if (shown === value) isFollowing.current = false
    else if (shown !== undefined && !isFollowing.current) onChange(shown)
  }

  const takeOver = () => {
    isFollowing.current = false
  }

  function turn(event: KeyboardEvent): void {
    const step = STEPS[event.key]
    const next =
      step !== undefined
        ? (value + step + values.length) % values.length
        : { Home: 0, End: values.length - 1 }[event.key]
    if (next === undefined) return
    event.preventDefault()
    onChange(next)
  }

  return (
    <div className="flex flex-col items-center gap-1.5">
      <span id={`${id}-label`} className="text-xs text-muted-foreground">
        {label}
      </span>
      <div className="relative isolate">
        <span aria-hidden="true" className="absolute inset-x-0 top-14 -z-1 h-7 rounded-md bg-accent" />
        <div
          ref={list}
          role="listbox"
          tabIndex={0}
          aria-labelledby={`${id}-label`}
          aria-activedescendant={`${id}-${value}`}
          className="h-35 w-18 snap-y snap-mandatory overflow-y-auto rounded-md py-14 text-center tabular-nums outline-ring [scrollbar-width:none] focus-visible:outline-2"
          onKeyDown={turn}
          onWheel={takeOver}
          onPointerDown={takeOver}
          onScrollEnd={({ currentTarget }) => chooseShown(currentTarget)}
        >
          {values.map((candidate) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys
            <div
              key={candidate}
              id={`${id}-${candidate}`}
              role="option"
              tabIndex={-1}
              aria-selected={candidate === value}
              className="h-7 cursor-default snap-center leading-7 text-muted-foreground select-none aria-selected:font-medium aria-selected:text-foreground"
              onClick={() => onChange(candidate)}
            >
              {nameOf(candidate)}
            </div>
          ))}
        </div>
      </div>
    </div>
  )
}
