import { Fragment, memo, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { PreviewFile } from '#renderer/attachments/preview/preview-file'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { InterfaceIconArrowUp } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat'
import { chatProcessing } from '#renderer/messages/chat-sessions'
import { useLocale } from '#renderer/messages/locale'
import { joinClassNames } from '#renderer/ui/join-class-names'
import {
  type AgentConversationState,
  type DisplayMessage,
  isConversationBusy,
  lastQuestionOf,
} from '../engine/conversation-state'
import type { AgentConversation } from '../engine/create-conversation'
import { AiLoadingIndicator } from './ai-loading-indicator'
import { AssistantMessageRow } from './assistant-message'
import { useChatActions } from './chat-actions'
import { ChatActionsProvider } from './chat-actions-provider'
import { ConversationNoticeRow } from './conversation-notice'
import { formatChatTime } from './format-chat-time'
import { MessageOutlineRail } from './message-outline-rail'
import { createScrollController, type ScrollController } from './scroll-controller'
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
const selectIsReplaying = (state: AgentConversationState) => state.turn.isReplaying
const selectTurnNumber = (state: AgentConversationState) => state.turn.number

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
  const label = formatChatTime(createTime)
  return label && <p className="text-center text-row font-medium text-muted-foreground tabular-nums">{label}</p>
})

function MessageScroller({
  messages,
  isBusy,
  children,
}: {
  messages: readonly DisplayMessage[]
  isBusy: boolean
  children: ReactNode
}) {
  const { conversation } = useChatActions()
  const turnNumber = useStoreSelector(conversation, selectTurnNumber)
  const viewport = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)
  const controller = useRef<ScrollController>(null)
  const [isAwayFromEnd, setAwayFromEnd] = useState(false)

  useLayoutEffect(() => {
    if (viewport.current === null || content.current === null) return
    controller.current = createScrollController(viewport.current, content.current, setAwayFromEnd)
    return controller.current.dispose
  }, [])

  useLayoutEffect(() => {
    const question = lastQuestionOf(conversation.getSnapshot().messages)
    if (turnNumber > 0 && question !== undefined) controller.current?.startTurn(question.renderKey)
  }, [conversation, turnNumber])

  // A replay writes the reply again from its start. The list must not shrink meanwhile, or it would lose its position.
  const isReplaying = useStoreSelector(conversation, selectIsReplaying)
  useLayoutEffect(() => {
    const element = content.current
    if (element !== null) element.style.minHeight = isReplaying ? `${element.offsetHeight}px` : ''
  }, [isReplaying])

  const last = messages.at(-1)
  const isAnswered = turnNumber > 0 && last?.role === 'assistant' && last.state === 'done'
  return (
    <div data-slot="message-scroller" className="@container relative flex min-h-0 flex-1 flex-col overflow-clip">
      <output className="sr-only">{isBusy ? chatProcessing() : isAnswered && m.chatAnswerFinished()}</output>
      <div
        ref={viewport}
        data-slot="message-scroller-viewport"
        className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain outline-none [scrollbar-gutter:stable_both-edges] [scrollbar-width:thin]"
      >
        <div
          ref={content}
          role="log"
          aria-live="off"
          aria-label={m.chatMessages()}
          data-slot="message-scroller-content"
          className="relative mx-auto w-full max-w-180 space-y-6 px-4 pt-4 pb-6 @lg:px-6"
        >
          {children}
        </div>
      </div>
      <div className="pointer-events-none absolute inset-x-3 bottom-0 h-5 bg-linear-to-t from-background" />
      <MessageOutlineRail messages={messages} onChoose={(key) => controller.current?.scrollToMessage(key)} />
      <button
        type="button"
        data-slot="message-scroller-button"
        aria-label={m.chatScrollToEnd()}
        inert={!isAwayFromEnd}
        className={joinClassNames(
          'absolute bottom-4 left-1/2 grid size-9 -translate-x-1/2 place-items-center rounded-full bg-popover shadow-raised',
          'outline-ring transition-[opacity,scale,translate,visibility] focus-visible:outline-2',
          isAwayFromEnd
            ? 'duration-200 ease-out'
            : 'invisible opacity-0 duration-400 ease-in motion-safe:translate-y-full motion-safe:scale-95',
        )}
        onClick={() => controller.current?.scrollToEnd()}
      >
        <InterfaceIconArrowUp className="size-4.5 rotate-180" />
      </button>
    </div>
  )
}
