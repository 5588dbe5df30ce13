import { type ComponentProps, type ReactNode, useRef, useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { InterfaceIconChevronLeft, InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { type AgentConversationState, type BranchInfo, isConversationBusy } from '../engine/conversation-state'
import { useChatActions } from './chat-actions'

const selectIsBusy = (state: AgentConversationState | undefined) => state !== undefined && isConversationBusy(state)

/** Shown while the pointer or the focus is in its `group/message`, unless `isAlwaysShown`. */
export function MessageToolbar({
  label,
  isAlwaysShown,
  className,
  children,
}: {
  label: string
  isAlwaysShown?: boolean
  className?: string
  children: ReactNode
}) {
  return (
    <div
      role="toolbar"
      aria-label={label}
      className={joinClassNames(
        'flex items-center gap-0.5 transition-opacity duration-panel',
        !isAlwaysShown &&
          'opacity-0 group-focus-within/message:opacity-100 group-hover/message:opacity-100 pointer-coarse:opacity-100',
        className,
      )}
    >
      {children}
    </div>
  )
}

export function ToolbarButton({ label, ...props }: ComponentProps<typeof Button> & { label: string }) {
  return (
    <Button
      variant="ghost"
      size="icon-lg"
      aria-label={label}
      data-tip={label}
      className="relative size-7 aria-pressed:text-brand"
      {...props}
    />
  )
}

/**
 * A button that starts a turn, or changes what one would answer; the conversation refuses both during a turn. A long
 * chat has hundreds, so they dim by style alone, and only the focused one re-renders to tell assistive technology.
 */
export function TurnButton({
  disabled,
  'aria-disabled': isUnavailable,
  ...props
}: ComponentProps<typeof ToolbarButton>) {
  const { conversation, readOnly } = useChatActions()
  const [isFocused, setFocused] = useState(false)
  const isBusy = useStoreSelector(isFocused ? conversation : null, selectIsBusy)
  return (
    <ToolbarButton
      disabled={disabled || readOnly}
      aria-disabled={isBusy || isUnavailable || undefined}
      className="size-7 in-data-busy:pointer-events-none in-data-busy:opacity-50"
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      {...props}
    />
  )
}

const listBranchSwitches = (): (Element | null)[] => [...document.querySelectorAll('[data-branch-switch]')]

export function BranchSwitch({ branch }: { branch: BranchInfo }) {
  const { conversation } = useChatActions()
  const root = useRef<HTMLDivElement>(null)

  async function show(index: number): Promise<void> {
    if (index < 0 || index >= branch.count) return
    const place = listBranchSwitches().indexOf(root.current)
    await conversation.branchSwitch(branch, index)
    // The answer to an edited question has a toolbar of its own, where the focus goes on.
    if (document.activeElement !== document.body) return
    const buttons = listBranchSwitches()[place]?.querySelectorAll('button')
    buttons?.[index < branch.index ? 0 : 1]?.focus({ preventScroll: true })
  }

  const step = (label: string, index: number, icon: ReactNode) => (
    <TurnButton label={label} aria-disabled={index < 0 || index >= branch.count} onClick={() => void show(index)}>
      {icon}
    </TurnButton>
  )
  return (
    <div ref={root} data-branch-switch="" className="contents">
      {step(m.chatPreviousAnswer(), branch.index - 1, <InterfaceIconChevronLeft />)}
      <span className="text-xs text-muted-foreground tabular-nums">{`${branch.index + 1}/${branch.count}`}</span>
      {step(m.chatNextAnswer(), branch.index + 1, <InterfaceIconChevronRight />)}
    </div>
  )
}
