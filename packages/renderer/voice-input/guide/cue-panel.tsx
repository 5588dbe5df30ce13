import type { ReactNode } from 'react'
import { MaterialSymbolIconError } from '#renderer/icons/audio-icons'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import {
  InterfaceIconKeyboard,
  InterfaceIconMicrophone,
  InterfaceIconSparkle,
  InterfaceIconTextLines,
} from '#renderer/icons/interface-icons'

const ICONS = {
  key: InterfaceIconKeyboard,
  check: ControlIconCheck,
  mic: InterfaceIconMicrophone,
  spark: InterfaceIconSparkle,
  warn: MaterialSymbolIconError,
  select: InterfaceIconTextLines,
} as const

const TONES = {
  live: 'bg-primary/12 text-primary',
  amber: 'bg-warning-mark/14 text-warning',
  warn: 'bg-destructive-tint/12 text-destructive',
} as const

/** What the user is told in one phase of a step. */
export interface Cue {
  readonly icon: keyof typeof ICONS
  readonly tone?: keyof typeof TONES
  readonly text: ReactNode
  /** The text that is being worked on. */
  readonly quote?: string
  /** The sentence to say. */
  readonly script?: string
  readonly footer?: ReactNode
}

export function CuePanel({ cue: { icon, tone, text, quote, script, footer } }: { cue: Cue }) {
  const Icon = ICONS[icon]
  const plain = icon === 'check' ? 'bg-success/12 text-success' : 'bg-foreground/6 text-muted-foreground'
  return (
    <div aria-live="polite" data-tone={tone} className="flex flex-col gap-4">
      <div className="flex gap-3">
        <span
          className={`grid size-8 shrink-0 place-items-center rounded-lg transition-colors duration-panel ${tone ? TONES[tone] : plain}`}
        >
          <Icon aria-hidden="true" className="size-4.5" />
        </span>
        <div className="min-w-0 pt-1.25 text-sm/5.5 text-pretty">
          {text}
          {footer && <div>{footer}</div>}
        </div>
      </div>
      {quote && (
        <blockquote className="line-clamp-4 border-s-2 border-border ps-3 text-xs text-muted-foreground">
          {quote}
        </blockquote>
      )}
      {script && <p className="rounded-lg bg-foreground/4 px-4 py-3.5 font-serif text-lg">{script}</p>}
    </div>
  )
}
