import {
  ActionCardIconMore,
  ActionCardIconPause,
  ActionCardIconPlayRing,
  ActionCardIconTrash,
} from '#renderer/icons/action-card-icons'
import { InterfaceIconChatBubble } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/schedules'
import { buttonClassNames } from '#renderer/ui/button'
import {
  DeferredDropdownMenu,
  DeferredDropdownMenuContent,
  DeferredDropdownMenuTrigger,
} from '#renderer/ui/deferred-dropdown-menu'
import { DropdownMenuItem, DropdownMenuSeparator } from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Tooltip, TooltipContent, TooltipTrigger } from '#renderer/ui/tooltip'
import type { ScheduledTask } from '#shared/backend-api/agent-schedules'
import { taskStateOf } from './schedule-filters'
import type { ScheduledTaskActions } from './scheduled-task-actions'

const NO_CHAT_DELAY_MS = 100

interface ScheduledTaskActionsMenuProps {
  readonly task: ScheduledTask
  readonly actions: ScheduledTaskActions
  readonly className?: string
}

export function ScheduledTaskActionsMenu({ task, actions, className }: ScheduledTaskActionsMenuProps) {
  const state = taskStateOf(task)
  return (
    <DeferredDropdownMenu>
      <DeferredDropdownMenuTrigger
        aria-label={m.scheduleActions({ title: task.title })}
        className={buttonClassNames({
          variant: 'ghost',
          size: 'icon-sm',
          className: joinClassNames('rounded-full', className),
        })}
        onClick={(event) => event.stopPropagation()}
      >
        <ActionCardIconMore className="size-4.5" />
      </DeferredDropdownMenuTrigger>
      <DeferredDropdownMenuContent align="end">
        <OpenChatItem task={task} onOpen={actions.onOpenChat} />
        {state !== 'finished' && (
          <DropdownMenuItem
            disabled={actions.isStatusPending(task.taskId)}
            onClick={() => actions.onToggleStatus(task)}
          >
            {state === 'active' ? <ActionCardIconPause /> : <ActionCardIconPlayRing />}
            {state === 'active' ? m.schedulePause() : m.scheduleResume()}
          </DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={() => actions.onRequestDelete(task)}>
          <ActionCardIconTrash />
          {m.scheduleDelete()}
        </DropdownMenuItem>
      </DeferredDropdownMenuContent>
    </DeferredDropdownMenu>
  )
}

function OpenChatItem({ task, onOpen }: { task: ScheduledTask; onOpen(task: ScheduledTask): void }) {
  const content = (
    <>
      <InterfaceIconChatBubble />
      {m.scheduleOpenChat()}
    </>
  )
  if (task.sessionId != null) return <DropdownMenuItem onClick={() => onOpen(task)}>{content}</DropdownMenuItem>
  return (
    <Tooltip delay={NO_CHAT_DELAY_MS}>
      {/* A disabled item takes no pointer, so what explains it is around it. */}
      <TooltipTrigger render={<div />}>
        <DropdownMenuItem disabled aria-description={m.scheduleNoChat()}>
          {content}
        </DropdownMenuItem>
      </TooltipTrigger>
      <TooltipContent side="left" sideOffset={8}>
        {m.scheduleNoChat()}
      </TooltipContent>
    </Tooltip>
  )
}
