import type { ComponentProps, ReactNode } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { InterfaceIconChevronLeft, InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { type BranchInfo, isConversationBusy } from '../engine/conversation-state'
import { useChatActions } from './chat-actions'

/** Shown while the pointer or the focus is in its `group/message`, unless `isAlwaysShown`. */
export function MessageToolbar({
  label,
  isAlwaysShown,
  children,
}: {
  label: string
  isAlwaysShown?: boolean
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

/** A button that starts a turn, or changes what one would answer. It subscribes itself, so its message need not. */
export function TurnButton({ disabled, ...props }: ComponentProps<typeof ToolbarButton>) {
  const { conversation, readOnly } = useChatActions()
  const isBusy = useStoreSelector(conversation, isConversationBusy)
  return <ToolbarButton disabled={disabled || isBusy || readOnly} {...props} />
}

export function BranchSwitch({ branch }: { branch: BranchInfo }) {
  const { conversation } = useChatActions()
  const step = (offset: number) => () => void conversation.branchSwitch(branch, branch.index + offset)
  return (
    <>
      <TurnButton label={m.chatPreviousAnswer()} disabled={branch.index === 0} onClick={step(-1)}>
        <InterfaceIconChevronLeft />
      </TurnButton>
      <span className="text-xs text-muted-foreground tabular-nums">{`${branch.index + 1}/${branch.count}`}</span>
      <TurnButton label={m.chatNextAnswer()} disabled={branch.index >= branch.count - 1} onClick={step(1)}>
        <InterfaceIconChevronRight />
      </TurnButton>
    </>
  )
}
