import { memo, useEffect, useMemo, useRef, useState } from 'react'
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { ControlIconCopy } from '#renderer/icons/control-icons'
import { InterfaceIconPencil, InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat'
import { composerSend } from '#renderer/messages/chat-composer'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { isSubmitKey } from '../composer/is-submit-key'
import { isConversationBusy, type UserMessage } from '../engine/conversation-state'
import { useChatActions } from './chat-actions'
import { BranchSwitch, MessageToolbar, ToolbarButton, TurnButton } from './message-toolbar'
import { parseReferenceBlocks } from './parse-reference-blocks'
import { UserMessageAttachments } from './user-message-attachments'

export const UserMessageRow = memo(function UserMessageRow({
  message,
  hasReply,
}: {
  message: UserMessage
  hasReply: boolean
}) {
  const { conversation } = useChatActions()
  const [isEditing, setEditing] = useState(false)
  const { text, references } = useMemo(() => parseReferenceBlocks(message.content), [message.content])
  const { attachments, notes, folders } = message

  function submitEdit(prose: string): void {
    const query = [prose, ...references.map(({ source }) => source)].join('\n\n')
    if (conversation.edit(message.id, { query, attachments, notes, folders })) setEditing(false)
  }

  return (
    <div
      data-message-id={message.renderKey}
      data-from="user"
      data-agent-message-role="user"
      className="group/message relative flex flex-col items-end gap-2"
    >
      {references.length + attachments.length + notes.length + folders.length > 0 && (
        <UserMessageAttachments message={message} references={references} />
      )}
      {isEditing ? (
        <QuestionEditor initialText={text} onSubmit={submitEdit} onCancel={() => setEditing(false)} />
      ) : (
        <div className="flex max-w-full items-end gap-1">
          <MessageToolbar label={m.chatUserActions()}>
            {!hasReply && message.branch && <BranchSwitch branch={message.branch} />}
            <ToolbarButton label={m.chatCopy()} onClick={() => void copyWithToast(text || message.content)}>
              <ControlIconCopy />
            </ToolbarButton>
            {!message.isUnsent && !hasReply && (
              <TurnButton label={m.chatAnswerAgain()} onClick={() => conversation.retry(message.id)}>
                <InterfaceIconRefresh />
              </TurnButton>
            )}
            {!message.isUnsent && (
              <TurnButton label={m.chatEdit()} onClick={() => setEditing(true)}>
                <InterfaceIconPencil />
              </TurnButton>
            )}
          </MessageToolbar>
          {text !== '' && <MessageBubble text={text} />}
        </div>
      )}
    </div>
  )
})

function MessageBubble({ text }: { text: string }) {
  return (
    <div
      data-selectable="true"
      className="relative max-w-80 min-w-0 rounded-2xl bg-secondary p-2.5 text-read wrap-anywhere whitespace-pre-wrap"
    >
      {text}
      <svg
        aria-hidden="true"
        viewBox="0 0 22 20"
        className="pointer-events-none absolute -right-3.5 -bottom-2.5 h-5 w-5.5 fill-secondary"
      >
        <circle cx="7" cy="6" r="6" />
        <circle cx="18" cy="16" r="2.5" />
      </svg>
    </div>
  )
}

function QuestionEditor({
  initialText,
  onSubmit,
  onCancel,
}: {
  initialText: string
  onSubmit(text: string): void
  onCancel(): void
}) {
  const [text, setText] = useState(initialText)
  const isBusy = useStoreSelector(useChatActions().conversation, isConversationBusy)
  const canSubmit = text.trim() !== '' && !isBusy
  const field = useRef<HTMLTextAreaElement>(null)

  useEffect(() => {
    field.current?.focus()
    field.current?.setSelectionRange(field.current.value.length, field.current.value.length)
  }, [])

  return (
    <div className="flex w-full flex-col gap-2 rounded-2xl bg-card p-3 shadow-raised">
      <textarea
        ref={field}
        aria-label={m.chatEditQuestion()}
        value={text}
        className="field-sizing-content max-h-72 resize-none text-read outline-none"
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => {
          const isEscape = event.key === 'Escape' && !event.nativeEvent.isComposing
          if (!isEscape && !isSubmitKey(event)) return
          event.preventDefault()
          if (isEscape) onCancel()
          else if (canSubmit) onSubmit(text.trim())
        }}
      />
      <div className="flex justify-end gap-2">
        <Button variant="ghost" onClick={onCancel}>
          {uiCancel()}
        </Button>
        <Button disabled={!canSubmit} onClick={() => onSubmit(text.trim())}>
          {composerSend()}
        </Button>
      </div>
    </div>
  )
}
