import { useCallback, useEffect, useRef } from 'react'
import { usePendingComposerSkill, usePendingComposerText } from '#renderer/agent/skills/pending-composer-skill'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { isContentWindowPage } from '#renderer/shell/content-windows/content-window-store'
import { useDraftLeaveGuard } from '#renderer/shell/leave/leave-participants'
import type { Question } from '../engine/agent-chat-request'
import { type AgentConversationState, lastQuestionOf, type UserMessage } from '../engine/conversation-state'
import { LazyAskUserInputPanel } from '../surface/lazy-conversation-view'
import type { AgentSession } from '../surface/use-agent-conversation'
import { AiComposer } from './ai-composer'
import { claimDraft, keepDraft, readDraft } from './chat-drafts'
import { useFocusAfterWork } from './composer-focus'
import { isBlankQuestion, joinQuestions } from './join-questions'
import { modelTier } from './model-tier'
import { type Composer, useComposer } from './use-composer'

const selectPendingCancel = (state: AgentConversationState) => state.pendingCancel

/** The question that did not get through, while the chat offers to send it again. */
function selectFailedQuestion({ messages, notice }: AgentConversationState): UserMessage | undefined {
  const question = lastQuestionOf(messages)
  return question?.isUnsent && notice !== null && notice.kind !== 'aborted' ? question : undefined
}

function toQuestion({ content, attachments, notes, folders }: UserMessage): Question {
  return { query: content, attachments, notes, folders }
}

/** The composer's state for one conversation: key the caller by it. */
export function useConversationComposer({ token, sessionId, conversation }: AgentSession): Composer {
  const key = JSON.stringify([token, conversation.context.noteId ?? sessionId])
  const composer = useComposer(token, readDraft(key))
  const { text, setText, question: draft, add } = composer
  usePendingComposerSkill(composer.setSkill)
  usePendingComposerText(useCallback((query: string) => add({ query }), [add]))
  // Drafts live in this page's memory, which a window of their own takes with it when it closes.
  useDraftLeaveGuard(isContentWindowPage() ? { dirty: text.trim() !== '', discard: () => setText('') } : null)
  const lastKey = useRef(key)
  useEffect(() => {
    keepDraft(lastKey.current)
    lastKey.current = key
    keepDraft(key, draft)
  }, [key, draft])
  useEffect(() => (isContentWindowPage() ? claimDraft(lastKey.current, add) : undefined), [add])

  // A question that could not be sent exists only on screen. When the user leaves, it goes back into the composer.
  useEffect(
    () => () => {
      const { messages, notice } = conversation.getSnapshot()
      const question = lastQuestionOf(messages)
      const begun = readDraft(lastKey.current)
      // One that the user stopped does not disturb what was begun since.
      if (notice !== null && question?.isUnsent && (notice.kind !== 'aborted' || isBlankQuestion(begun)))
        keepDraft(lastKey.current, joinQuestions(begun, toQuestion(question)))
    },
    [conversation],
  )
  // The same when another question takes its place.
  const failedQuestion = useStoreSelector(conversation, selectFailedQuestion)
  useEffect(() => {
    if (failedQuestion === undefined) return
    const { content } = failedQuestion
    return () => {
      const { messages } = conversation.getSnapshot()
      if (!messages.some((message) => message.role === 'user' && message.content === content))
        add(toQuestion(failedQuestion))
    }
  }, [conversation, failedQuestion, add])
  return composer
}

interface ConversationComposerProps {
  readonly session: AgentSession
  readonly composer: Composer
  readonly placeholder: string
  readonly disabled?: boolean
  /** The chat is still loading: the user can type, but not send. */
  readonly isLoading: boolean
}

export function ConversationComposer({
  session: { conversation, isBusy, isEmpty },
  composer,
  isLoading,
  ...props
}: ConversationComposerProps) {
  const isStopping = useStoreSelector(conversation, selectPendingCancel)
  useFocusAfterWork(composer.fieldRef, isBusy)

  function submit(): void {
    if (!isLoading) composer.submit(conversation.send)
    composer.focus()
  }

  return (
    <>
      {!props.disabled && !isEmpty && (
        <LazyAskUserInputPanel
          conversation={conversation}
          onSubmit={(query) => conversation.send({ query, tier: modelTier.get() })}
        />
      )}
      <AiComposer
        {...props}
        composer={composer}
        isStopping={isStopping}
        onStop={isBusy ? conversation.stop : undefined}
        onSubmit={submit}
      />
    </>
  )
}
