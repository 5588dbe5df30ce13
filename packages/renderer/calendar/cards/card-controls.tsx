/*
 * Provides the small controls from which the cards are built: chips that open a menu or a date
 * picker, and radio rows moved through by arrow keys. The chosen values belong to the caller. A
 * control gets its value as a prop and reports a choice through a callback, and only the date chip
 * has state, for whether its popover is open. Days travel as strings and become Date objects just
 * for the calendar widget.
 */
import { type ComponentProps, type KeyboardEvent, type ReactNode, useState } from 'react'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { fullDate, mediumDate } from '#renderer/messages/date-texts'
import { Calendar } from '#renderer/ui/calendar'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { localDayOf, localInstant } from '#shared/calendar-domain/day'

export const CHIP = [
  'inline-flex h-7 max-w-full min-w-0 items-center gap-1.5 rounded-md px-2 whitespace-nowrap outline-ring',
  'hover:bg-foreground/6 focus-visible:outline-2 aria-expanded:bg-foreground/6 [&_svg]:shrink-0',
].join(' ')

export const FILLED_CHIP = `${CHIP} bg-foreground/6 tabular-nums hover:bg-foreground/10`

/** A text field without a box. */
export const BARE_FIELD = [
  '-ms-2 min-w-0 flex-1 rounded-md px-2 py-1 outline-none placeholder:text-subtle-foreground',
  'hover:bg-foreground/4 focus:bg-foreground/6',
].join(' ')

interface ChoiceChipProps<Value> {
  label: ReactNode
  value: Value
  /**
   * Values are compared with `===`, and `String(value)` is the React key, so options need distinct
   * string forms.
   */
  options: readonly { readonly value: Value; readonly label: ReactNode }[]
  onChange: (value: Value) => void
  filled?: boolean
  muted?: boolean
  testId?: string
  /** Further rows of the menu. */
  children?: ReactNode
}

/**
 * The menu works with option indexes, since a `Value` may be of a type that the radio group cannot
 * hold. If no option equals `value`, the index is -1 and no row is marked. The choice is reported
 * by the row's click, so picking the marked row again calls `onChange` too.
 */
export function ChoiceChip<Value>({
  label,
  value,
  options,
  onChange,
  filled,
  muted,
  testId,
  children,
}: ChoiceChipProps<Value>) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        data-testid={testId}
        className={joinClassNames(filled ? FILLED_CHIP : `${CHIP} -ms-2`, muted && 'text-muted-foreground')}
      >
        <span className="truncate">{label}</span>
        <InterfaceIconChevronDown className="size-3 text-subtle-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuRadioGroup value={options.findIndex((option) => option.value === value)}>
          {options.map((option, index) => (
            <DropdownMenuRadioItem
              key={String(option.value)}
              value={index}
              closeOnClick
              onClick={() => onChange(option.value)}
            >
              {option.label}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface DayPickerProps {
  day: string | null
  minDay?: string
  onChange: (day: string) => void
}

/**
 * Days before `minDay` are disabled, while `minDay` itself can be chosen. A null `day` opens the
 * picker with nothing selected.
 */
export function DayPicker({ day, minDay, onChange }: DayPickerProps) {
  // `localInstant` and `localDayOf` are used as a pair, so that the day string and the widget's
  // Date refer to the same local day.
  const selected = day === null ? undefined : new Date(localInstant(day))
  return (
    <Calendar
      mode="single"
      required
      autoFocus
      showOutsideDays
      fixedWeeks
      selected={selected}
      defaultMonth={selected}
      disabled={minDay === undefined ? undefined : { before: new Date(localInstant(minDay)) }}
      onSelect={(date: Date) => onChange(localDayOf(date))}
    />
  )
}

/**
 * The trigger holds two forms of the date, and the width of the `schedule` container decides which
 * one shows: at 340 px or less it is the short numeric one. The accessible name has the full date
 * in both cases.
 */
export function DraftDatePickerChip({
  day,
  minDay,
  label,
  onChange,
  testId = 'draft-date-picker',
}: DayPickerProps & { day: string; label?: string; testId?: string }) {
  const [isOpen, setOpen] = useState(false)
  const locale = getCurrentLocale()
  const date = fullDate(day, locale)
  const name = label === undefined ? date : `${label}, ${date}`
  // The popover's state is controlled here, so a choice has to close it explicitly.
  function choose(chosen: string): void {
    onChange(chosen)
    setOpen(false)
  }
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger data-testid={testId} aria-label={name} data-tip={date} className={FILLED_CHIP}>
        <span className="@max-[340px]/schedule:hidden">{mediumDate(day, locale)}</span>
        <span className="hidden @max-[340px]/schedule:inline">
          {new Date(localInstant(day)).toLocaleDateString(locale)}
        </span>
      </PopoverTrigger>
      <PopoverContent align="start" aria-label={name} className="w-auto">
        <DayPicker day={day} minDay={minDay} onChange={choose} />
      </PopoverContent>
    </Popover>
  )
}

const RADIO_STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/** The arrow keys move through its radio buttons and choose them. */
export function RadioGroup(props: ComponentProps<'div'>) {
  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    // Read from the DOM at each key press, so the order is that of the rendered rows, however
    // deeply they are nested.
    const radios = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')]
    const index = radios.findIndex((radio) => radio.matches(':focus'))
    const step = RADIO_STEPS[event.key]
    // Other keys, and presses while no radio has the focus, keep their normal effect.
    if (index === -1 || step === undefined) return
    event.preventDefault()
    // Wraps at both ends. With three radios, up from the first gives -1 % 3 = -1, which `at` reads
    // as the last, and down from the last gives 3 % 3 = 0, the first.
    const next = radios.at((index + step) % radios.length)
    next?.focus()
    // The click runs the row's own `onClick`, so keyboard and pointer choose by the same path.
    next?.click()
  }
  // The spread comes last: an `onKeyDown` from the caller replaces the one above.
  return <div role="radiogroup" onKeyDown={onKeyDown} {...props} />
}

interface RadioRowProps {
  checked: boolean
  label: string
  dataTestId: string
  onClick: () => void
}

/**
 * Only the checked row is in the tab order. The others are reached with the arrow keys of the
 * surrounding `RadioGroup`.
 */
export function RadioRow({ checked, label, dataTestId, onClick }: RadioRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole row is the control
    <button
      type="button"
      role="radio"
      aria-checked={checked}
      tabIndex={checked ? 0 : -1}
      data-testid={dataTestId}
      onClick={onClick}
      className={`${CHIP} -ms-2 gap-2.5`}
    >
      <span
        className={`grid size-4 shrink-0 place-items-center rounded-full border ${checked ? 'border-primary' : 'border-input'}`}
      >
        {checked && <span className="size-2 rounded-full bg-primary" />}
      </span>
      {label}
    </button>
  )
}
