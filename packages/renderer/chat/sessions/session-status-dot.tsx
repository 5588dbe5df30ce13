import type { CSSProperties } from 'react'
import { InterfaceIconPin } from '#renderer/icons/interface-icons'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { RunState } from '#shared/backend-api/agent-sessions'

const GLOW_DELAY_STEP_MS = -370

const DOTS = {
  processing: { color: 'var(--info)', breathes: true },
  unread: { color: 'var(--brand)', breathes: false },
} as const

export function SessionStatusDot({ kind, pinned, index }: { kind: RunState; pinned: boolean; index: number }) {
  if (pinned) return <InterfaceIconPin data-session-dot="pinned" className="size-3.5 text-brand" />
  if (kind === 'read')
    return <span aria-hidden="true" data-session-dot="read" className="size-1.5 rounded-full border border-input/50" />

  const { color, breathes } = DOTS[kind]
  const style: CSSProperties & Record<`--${string}`, string> = {
    '--dot-color': color,
    '--dot-glow-delay': `${index * GLOW_DELAY_STEP_MS}ms`,
  }
  const glow = joinClassNames('absolute rounded-full bg-(--dot-color)/15', breathes && 'motion-safe:animate-pulse')
  const delay = { animationDelay: 'var(--dot-glow-delay)' }
  return (
    <span aria-hidden="true" data-session-dot={kind} data-breath={breathes} style={style} className="relative size-1.5">
      <span style={delay} className={joinClassNames(glow, '-inset-1')} />
      <span style={delay} className={joinClassNames(glow, '-inset-0.5')} />
      <span className="absolute inset-0 rounded-full bg-(--dot-color)" />
    </span>
  )
}
