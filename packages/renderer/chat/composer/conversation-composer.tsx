import { useCallback, useEffect, useRef } from 'react'
import { usePendingComposerSkill, usePendingComposerText } from '#renderer/agent/skills/pending-composer-skill'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { isContentWindowPage } from '#renderer/shell/content-windows/content-window-store'
import { useDraftLeaveGuard } from '#renderer/shell/leave/leave-participants'
import { type AgentConversationState, lastQuestionOf, type UserMessage } from '../engine/conversation-state'
import { LazyAskUserInputPanel } from '../surface/lazy-conversation-view'
import type { AgentSession } from '../surface/use-agent-conversation'
import { AiComposer } from './ai-composer'
import { claimDraft, keepDraft, readDraft } from './chat-drafts'
import { useFocusAfterWork } from './composer-focus'
import { modelTier } from './model-tier'
import { type Composer, useComposer } from './use-composer'

const selectPendingCancel = (state: AgentConversationState) => state.pendingCancel

/** The question that did not get through, while the chat offers to send it again. */
function selectFailedQuestion({ messages, notice }: AgentConversationState): UserMessage | undefined {
  const question = lastQuestionOf(messages)
  return question?.isUnsent && notice !== null && notice.kind !== 'aborted' ? question : undefined
}

/** A question that was begun earlier stays. */
function joinTexts(draft: string, added: string): string {
  return draft.trim() === '' ? added : `${draft.trimEnd()}\n\n${added}`
}

/** The composer's state for one conversation: key the caller by it. */
export function useConversationComposer({ token, sessionId, conversation }: AgentSession): Composer {
  const key = JSON.stringify([token, conversation.context.noteId ?? sessionId])
  const composer = useComposer(token, { query: readDraft(key) })
  const { text, setText } = composer
  const addText = useCallback((added: string) => setText((draft) => joinTexts(draft, added)), [setText])
  usePendingComposerSkill(composer.setSkill)
  usePendingComposerText(addText)
  // Drafts live in this page's memory, which a window of their own takes with it when it closes.
  useDraftLeaveGuard(isContentWindowPage() ? { dirty: text.trim() !== '', discard: () => setText('') } : null)
  const lastKey = useRef(key)
  useEffect(() => {
    keepDraft(lastKey.current, '')
    lastKey.current = key
    keepDraft(key, text)
  }, [key, text])
  useEffect(() => (isContentWindowPage() ? claimDraft(lastKey.current, addText) : undefined), [addText])

  // A question that could not be sent exists only on screen. When the user leaves, it goes back into the composer.
  useEffect(
    () => () => {
      const { messages, notice } = conversation.getSnapshot()
      const question = lastQuestionOf(messages)
      const draft = readDraft(lastKey.current)
      // One that the user stopped does not disturb what was typed since.
      if (notice !== null && question?.isUnsent && (notice.kind !== 'aborted' || draft === ''))
        keepDraft(lastKey.current, joinTexts(draft, question.content))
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
      if (!messages.some((message) => message.role === 'user' && message.content === content)) addText(content)
    }
  }, [conversation, failedQuestion, addText])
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
