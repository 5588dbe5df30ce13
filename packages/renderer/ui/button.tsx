/*
 * Builds the look of a button as a class string and puts it on a native button element.
 * buttonClassNames joins the shared base with one entry from each table, picked by variant and
 * size, and Button goes through the same function, so a link styled with it matches a real button.
 * The variant and size types are read from the keys of the tables. A new variant therefore needs
 * one entry, while a new size needs one in both SIZES and ICON_SIZES.
 */
import type { ComponentProps } from 'react'
import { joinClassNames } from './join-class-names'
import { useKeptFocus } from './keep-focus'

/**
 * The transparent border takes up its space in every variant, so one that colours it does not
 * change the size of the button. The aria-disabled classes repeat the disabled ones for elements
 * such as links, which have no disabled state of their own. The shift on press leaves out elements
 * with aria-haspopup and applies only when the user has not asked for reduced motion.
 */
const BASE = [
  'inline-flex shrink-0 items-center justify-center gap-1 rounded-md border border-transparent',
  'text-xs font-medium whitespace-nowrap select-none',
  'transition-[color,background-color,border-color,box-shadow,translate,scale,opacity] duration-panel',
  'outline-ring focus-visible:outline-2 focus-visible:outline-offset-2',
  'motion-safe:[&:active:not([aria-haspopup])]:translate-y-px',
  'disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50',
  'aria-invalid:border-destructive aria-invalid:ring-2 aria-invalid:ring-destructive/20',
  '[&_svg]:pointer-events-none [&_svg]:shrink-0',
].join(' ')

const VARIANTS = {
  default: 'bg-primary text-primary-foreground hover:bg-primary/80',
  outline: [
    'border-border bg-card text-foreground hover:bg-input/12 aria-expanded:bg-muted',
    'dark:border-input/36 dark:bg-input/16 dark:hover:bg-input/30 dark:aria-expanded:bg-muted',
  ].join(' '),
  secondary:
    'bg-secondary text-secondary-foreground hover:bg-[color-mix(in_srgb,var(--secondary)_95%,var(--foreground))] aria-expanded:bg-secondary',
  ghost:
    'text-muted-foreground hover:bg-foreground/7 hover:text-foreground aria-expanded:bg-foreground/7 aria-expanded:text-foreground',
  destructive: [
    'bg-destructive-tint/10 text-destructive hover:bg-destructive-tint/20',
    'dark:bg-destructive-tint/20 dark:hover:bg-destructive-tint/30',
    'focus-visible:border-destructive focus-visible:outline-destructive',
  ].join(' '),
  link: 'text-primary underline-offset-4 hover:underline',
} as const

// A side that begins or ends with a marked icon needs less padding.
const SIZES = {
  default: 'h-7 px-2 has-data-[icon=inline-start]:ps-1.5 has-data-[icon=inline-end]:pe-1.5',
  xs: 'h-5 rounded-sm px-2 text-2xs has-data-[icon=inline-start]:ps-1.5 has-data-[icon=inline-end]:pe-1.5',
  sm: 'h-6 px-2 has-data-[icon=inline-start]:ps-1.5 has-data-[icon=inline-end]:pe-1.5',
  lg: 'h-8 px-2.5 has-data-[icon=inline-start]:ps-2 has-data-[icon=inline-end]:pe-2',
  icon: 'size-7',
  'icon-xs': 'size-5 rounded-sm',
  'icon-sm': 'size-6',
  'icon-lg': 'size-8',
} as const

// Icons that set a size of their own, with a class like "size-4", keep it.
const ICON_SIZES = {
  default: "[&_svg:not([class*='size-'])]:size-3.5",
  xs: "[&_svg:not([class*='size-'])]:size-2.5",
  sm: "[&_svg:not([class*='size-'])]:size-3",
  lg: "[&_svg:not([class*='size-'])]:size-4",
  icon: "[&_svg:not([class*='size-'])]:size-3.5",
  'icon-xs': "[&_svg:not([class*='size-'])]:size-2.5",
  'icon-sm': "[&_svg:not([class*='size-'])]:size-3",
  'icon-lg': "[&_svg:not([class*='size-'])]:size-4",
} as const

export type ButtonVariant = keyof typeof VARIANTS
type ButtonSize = keyof typeof SIZES

export interface ButtonLook {
  variant?: ButtonVariant
  size?: ButtonSize
  className?: string
}

/** The look of a button, for links and other elements that are drawn as one. */
export function buttonClassNames({ variant = 'default', size = 'default', className }: ButtonLook = {}): string {
  // With size "sm" and no variant this joins the base, the default colours, "h-6 px-2" with its
  // icon paddings, and size-3 icons. The defaults replace undefined, which lets Button hand on a
  // variant or size that it was not given.
  return joinClassNames(BASE, VARIANTS[variant], SIZES[size], ICON_SIZES[size], className)
}

/**
 * A native button without a type submits the form around it, so the type falls back to "button"
 * and a submit button has to ask for it.
 */
export function Button({ variant, size, className, type = 'button', ...props }: ComponentProps<'button'> & ButtonLook) {
  return <button type={type} className={buttonClassNames({ variant, size, className })} {...useKeptFocus(props)} />
}
