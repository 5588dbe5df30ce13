import { Fragment, memo } from 'react'
import type { PreviewFile } from '#renderer/attachments/preview/preview-file'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useLocale } from '#renderer/messages/locale'
import { type AgentConversationState, type DisplayMessage, isConversationBusy } from '../engine/conversation-state'
import type { AgentConversation } from '../engine/create-conversation'
import { AiLoadingIndicator } from './ai-loading-indicator'
import { AssistantMessageRow } from './assistant-message'
import { useChatActions } from './chat-actions'
import { ChatActionsProvider } from './chat-actions-provider'
import { ConversationNoticeRow } from './conversation-notice'
import { formatChatTime } from './format-chat-time'
import { MessageScroller } from './message-scroller'
import { UserMessageRow } from './user-message'
import './messages.css'

const DIVIDER_GAP_MS = 30 * 60_000

export interface ConversationViewProps {
  readonly token: string
  readonly conversation: AgentConversation
  readonly readOnly?: boolean
  /** Keep its identity. */
  readonly onOpenFile: (file: PreviewFile, opener: HTMLElement) => void
}

const selectMessages = (state: AgentConversationState) => state.messages

/** The messages of a conversation. While a reply streams in, only that reply re-renders. */
export const ConversationView = memo(function ConversationView({ readOnly = false, ...props }: ConversationViewProps) {
  const { locale } = useLocale()
  return (
    <ChatActionsProvider key={`${props.conversation.key}:${locale}`} readOnly={readOnly} {...props}>
      <MessageList />
    </ChatActionsProvider>
  )
})

function MessageList() {
  const { conversation } = useChatActions()
  const messages = useStoreSelector(conversation, selectMessages)
  const isBusy = useStoreSelector(conversation, isConversationBusy)
  return (
    <MessageScroller messages={messages} isBusy={isBusy}>
      {messages.map((message, index) => (
        <Fragment key={message.renderKey}>
          {startsNewSitting(messages, index) && <TimeDividerRow createTime={message.createTime} />}
          {message.role === 'user' ? (
            <UserMessageRow message={message} hasReply={messages[index + 1]?.role === 'assistant'} />
          ) : (
            <AssistantMessageRow
              message={message}
              question={messages[index - 1]}
              isLatest={index === messages.length - 1}
            />
          )}
        </Fragment>
      ))}
      <ConversationNoticeRow />
      <AiLoadingIndicator />
    </MessageScroller>
  )
}

function startsNewSitting(messages: readonly DisplayMessage[], index: number): boolean {
  if (index === 0) return true
  const message = messages[index]
  if (message?.role !== 'user') return false
  const before = messages[index - 1]?.role === 'user' ? messages[index - 1] : messages[index - 2]
  return Date.parse(message.createTime) - Date.parse(before?.createTime ?? '') > DIVIDER_GAP_MS
}

const TimeDividerRow = memo(function TimeDividerRow({ createTime }: { createTime: string }) {
  useLocale()
  const label = formatChatTime(createTime)
  return label && <p className="text-center text-row font-medium text-muted-foreground tabular-nums">{label}</p>
})
