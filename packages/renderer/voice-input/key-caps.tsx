import { Fragment } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { ShortcutKey } from '#shared/voice-input-domain/shortcut-chord'
import { getShortcutKeyLabels } from './shortcut-labels'

const TONES = {
  saved: 'border-input/55 bg-card text-foreground',
  preview: 'border-primary/60 bg-primary/10 text-primary',
  disabled: 'border-input/35 bg-muted text-subtle-foreground',
  success: 'border-success/60 bg-success/10 text-success',
  failure: 'border-destructive/60 bg-destructive-tint/10 text-destructive',
} as const

const SIZES = {
  inline: { row: 'gap-1 text-xs', cap: 'h-5 min-w-5.5 rounded-xs border-b-2 px-1.25 text-xs' },
  default: { row: 'gap-1 text-xs', cap: 'h-6 min-w-7 rounded-sm border-b-2 px-1.75' },
  medium: { row: 'gap-1 text-xs', cap: 'h-9 min-w-9 rounded-md border-b-3 px-2 text-row' },
  large: { row: 'gap-1.5 text-sm', cap: 'h-13 min-w-13 rounded-lg border-b-4 px-3 text-lg' },
  huge: { row: 'gap-2.5 text-lg', cap: 'h-19 min-w-19 rounded-xl border-b-5 px-5 text-xl' },
} as const

export type KeyCapTone = keyof typeof TONES

interface ShortcutKeyCapsProps {
  readonly keys: readonly ShortcutKey[]
  readonly tone?: KeyCapTone
  readonly size?: keyof typeof SIZES
  readonly title?: string
  readonly capClassName?: string
}

export function ShortcutKeyCaps({ keys, tone = 'saved', size = 'default', title, capClassName }: ShortcutKeyCapsProps) {
  const cap = joinClassNames(
    'inline-flex items-center justify-center border font-sans font-medium transition-[color,background-color,box-shadow] duration-panel',
    SIZES[size].cap,
    TONES[tone],
    capClassName,
  )
  return (
    <span
      title={title}
      className={`inline-flex items-center whitespace-nowrap text-subtle-foreground ${SIZES[size].row}`}
    >
      {getShortcutKeyLabels(keys).map((label, index) => (
        <Fragment key={label}>
          {index > 0 && '+'}
          <kbd className={cap}>{label}</kbd>
        </Fragment>
      ))}
    </span>
  )
}
