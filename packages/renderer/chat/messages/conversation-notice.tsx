import { describeAgentError } from '#renderer/data/agent/agent-client-error'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { StatusIconError, StatusIconInfo, StatusIconWarning } from '#renderer/icons/status-icons'
import * as m from '#renderer/messages/chat'
import { Button } from '#renderer/ui/button'
import type { AgentConversationState } from '../engine/conversation-state'
import type { ConversationNotice } from '../engine/stream-outcome'
import { useChatActions } from './chat-actions'

const ACTION_LABELS = { send: m.chatSendAgain, edit: m.chatSendAgain, retry: m.chatAnswerAgain, resume: m.chatResume }

const ICONS = {
  aborted: <StatusIconInfo className="size-4 shrink-0 text-muted-foreground" />,
  uncertain: <StatusIconWarning className="size-4 shrink-0 text-warning" />,
  error: <StatusIconError className="size-4 shrink-0 text-destructive" />,
}

const selectNotice = (state: AgentConversationState) => state.notice

function describeNotice(notice: ConversationNotice): string {
  if (notice.kind === 'error') return describeAgentError(notice.error)
  if (notice.kind === 'aborted') return m.chatStopped()
  return notice.isExhausted ? m.chatRecoveryExhausted() : m.chatConnectionLost()
}

/** Says how the last turn ended when it did not end well, and offers the way on. */
export function ConversationNoticeRow() {
  const { conversation, readOnly } = useChatActions()
  const notice = useStoreSelector(conversation, selectNotice)
  if (notice === null) return null
  return (
    <div
      role={notice.kind === 'aborted' ? 'status' : 'alert'}
      data-slot="conversation-notice"
      className="flex min-h-11 items-center gap-2.5 rounded-lg border border-border bg-card py-2 ps-3 pe-2 text-row"
    >
      {ICONS[notice.kind]}
      <p className="min-w-0 flex-1">{describeNotice(notice)}</p>
      {notice.action && !readOnly && (
        <Button variant="secondary" onClick={conversation.runNoticeAction}>
          {ACTION_LABELS[notice.action.type]()}
        </Button>
      )}
    </div>
  )
}
