import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { areDraftsRestored, draftContextOf } from '#renderer/data/drafts/page-drafts'
import { useStore } from '#renderer/foundation/browser/use-store'
import { type ComposerDraft, isBlankDraft, readAccountDraft, readDraft, writeDraft } from './chat-drafts'
import { returnedQuestions, takeReturnedQuestions } from './question-outbox'
import { type Composer, useComposer } from './use-composer'

interface DraftComposerOptions {
  /** What it holds without a draft. */
  readonly original?: ComposerDraft
  /** Whether the server has a question from which nothing came back. */
  hasArrived?(questionId: string): Promise<boolean>
}

/**
 * A composer whose content is kept for the account, under the name of its chat, until it is sent: it outlasts the page,
 * the sign-in and the application. For one account: key the caller by the token.
 */
export function useDraftComposer(token: string, chat: string, options: DraftComposerOptions = {}): Composer {
  const { original, hasArrived = async () => false } = options
  const [context] = useState(() => draftContextOf(token))
  const [initial] = useState(() => readDraft(context, chat))
  const composer = useComposer(token, initial ?? original)
  const { draft, add, clear } = composer
  const [account, setAccount] = useState(context.account)
  const isRestored = useStore(areDraftsRestored)
  const returned = useStore(returnedQuestions)
  const kept = useRef({ chat, account, isRestored, draft })

  const keep = useEffectEvent(() => {
    const last = kept.current
    kept.current = { chat, account, isRestored, draft }
    // After a sign-in the account is known a moment later than the composer, and after a crash its last words are.
    if (account !== last.account || isRestored !== last.isRestored) {
      const late = readAccountDraft(context, chat)
      if (late !== null && !isSameDraft(late, initial)) {
        if (account === last.account && draft === last.draft) clear()
        add(late)
        return
      }
    }
    // A new chat gets its id with its first question.
    if (chat !== last.chat) writeDraft(context, last.chat, null)
    if (draft !== last.draft || account !== last.account || chat !== last.chat) writeDraft(context, chat, draft)
  })

  useEffect(() => {
    const follow = () => setAccount(context.account())
    follow()
    return context.subscribeAccount(follow)
  }, [context])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these changes what is to be kept, or where
  useEffect(() => {
    if (isRestored) keep()
  }, [chat, account, isRestored, draft])

  const takeReturned = useEffectEvent((question: ComposerDraft, isStopped: boolean) => {
    // One that the user stopped does not disturb what was begun since.
    if (!isStopped || isBlankDraft(draft)) add(question)
  })
  const checkArrival = useEffectEvent(hasArrived)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these can bring a question back
  useEffect(() => {
    if (!isRestored) return
    const leaving = new AbortController()
    void takeReturnedQuestions(context, chat, checkArrival, takeReturned, leaving.signal)
    return () => leaving.abort()
  }, [context, chat, account, isRestored, returned])

  return composer
}

const isSameDraft = (one: ComposerDraft, other: ComposerDraft | null) => JSON.stringify(one) === JSON.stringify(other)
