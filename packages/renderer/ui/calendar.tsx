/*
 * Sets up the day picker with the app's classes, icons, texts and locale. The formatters are built
 * once when the module loads but ask for the locale at each call, and the first day of the week is
 * looked up at each render. Calendar puts the caller's options over these defaults, and its day
 * cells are drawn by CalendarDayButton.
 */
import type { ComponentProps } from 'react'
import { type ClassNames, DayPicker, type Formatters, type Labels } from 'react-day-picker'
import {
  InterfaceIconChevronDown,
  InterfaceIconChevronLeft,
  InterfaceIconChevronRight,
} from '#renderer/icons/interface-icons'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dateText, firstDayOfWeek } from '#renderer/messages/date-texts'
import { uiMonth, uiNextMonth, uiPreviousMonth, uiYear } from '#renderer/messages/ui'
import { buttonClassNames } from './button'
import { CalendarDayButton } from './calendar-day-button'
import { joinClassNames } from './join-class-names'

const CHEVRONS = {
  up: InterfaceIconChevronDown,
  down: InterfaceIconChevronDown,
  left: InterfaceIconChevronLeft,
  right: InterfaceIconChevronRight,
}

function CalendarChevron({ orientation = 'left' }: { orientation?: keyof typeof CHEVRONS }) {
  const Icon = CHEVRONS[orientation]
  return <Icon />
}

/**
 * The picker draws its own arrow buttons, so they take only the look of a Button.
 */
const NAVIGATION_BUTTON = buttonClassNames({ variant: 'ghost', size: 'icon-sm' })

/**
 * The three columns of a month hold the previous arrow, the caption and the next arrow, which
 * relies on navLayout being "around"; the grid of days spans all three. A dropdown is an invisible
 * select stretched over its root: the user sees caption_label but clicks the select, and the root
 * has to show the focus outline for it.
 */
const CLASS_NAMES: Partial<ClassNames> = {
  months: 'flex flex-wrap gap-4',
  month: 'grid grid-cols-[auto_1fr_auto] items-center gap-y-1.5',
  month_caption: 'text-center text-row font-semibold',
  month_grid: 'col-span-3 border-collapse',
  button_previous: NAVIGATION_BUTTON,
  button_next: NAVIGATION_BUTTON,
  dropdowns: 'flex justify-center gap-2',
  dropdown_root:
    'relative inline-flex rounded-sm px-1 outline-ring hover:bg-foreground/7 has-focus-visible:outline-2 has-focus-visible:outline-offset-0',
  dropdown: 'absolute inset-0 w-full cursor-default opacity-0',
  caption_label: 'inline-flex items-center gap-0.5 [&_svg]:size-3 [&_svg]:text-muted-foreground',
  weekday: 'h-5 w-(--cell-size) text-2xs font-normal text-subtle-foreground',
  day: 'p-0 pt-0.5 text-center',
  today: '[&:not([data-selected])>button]:font-semibold [&:not([data-selected])>button]:text-brand-text',
  outside: '[&>button]:text-subtle-foreground',
  disabled: 'opacity-50',
  hidden: 'invisible',
}

/**
 * The locale is read inside the returned function. Read outside it, the language at load time
 * would stick.
 */
function formatter(options: Intl.DateTimeFormatOptions): (date: Date) => string {
  const text = dateText(options)
  return (date) => text(date, getCurrentLocale())
}

const FORMATTERS: Partial<Formatters> = {
  formatCaption: formatter({ month: 'long', year: 'numeric' }),
  formatMonthDropdown: formatter({ month: 'long' }),
  formatWeekdayName: formatter({ weekday: 'narrow' }),
}

/**
 * These texts are for screen readers. The weekday is written in full here because the narrow form
 * on screen can be ambiguous: in English, Tuesday and Thursday are both T.
 */
const LABELS: Partial<Labels> = {
  labelDayButton: formatter({ dateStyle: 'full' }),
  labelGrid: formatter({ month: 'long', year: 'numeric' }),
  labelWeekday: formatter({ weekday: 'long' }),
  // The wrapper looks the message up at each call and drops the arguments that the picker passes.
  labelPrevious: () => uiPreviousMonth(),
  labelNext: () => uiNextMonth(),
  labelMonthDropdown: () => uiMonth(),
  labelYearDropdown: () => uiYear(),
}

/** A date picker for one day, several or a range; the options are those of the day picker beneath. */
export function Calendar({ className, components, formatters, ...props }: ComponentProps<typeof DayPicker>) {
  // Formatters and components are merged key by key, so a caller's DayButton leaves the chevron in
  // place. The other props are spread last and replace a default whole: passing labels drops all
  // of LABELS.
  return (
    <DayPicker
      data-slot="calendar"
      navLayout="around"
      weekStartsOn={firstDayOfWeek(getCurrentLocale())}
      className={joinClassNames('w-fit [--cell-size:--spacing(7)]', className)}
      classNames={CLASS_NAMES}
      formatters={{ ...FORMATTERS, ...formatters }}
      labels={LABELS}
      components={{ DayButton: CalendarDayButton, Chevron: CalendarChevron, ...components }}
      {...props}
    />
  )
}
