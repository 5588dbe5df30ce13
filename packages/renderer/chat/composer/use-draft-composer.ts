import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { areDraftsRestored, draftContextOf } from '#renderer/data/drafts/page-drafts'
import { useStore } from '#renderer/foundation/browser/use-store'
import {
  type ComposerDraft,
  isBlankDraft,
  isDraftReplaced,
  readAccountDraft,
  readDraft,
  writeDraft,
} from './chat-drafts'
import { createQuestionOutbox, returnedQuestions, takeReturnedQuestions } from './question-outbox'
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
  /** Whether the draft was written here, and is not only what was found on the disk. */
  const hasChanged = useRef(false)
  const [outbox] = useState(() => createQuestionOutbox(context))
  /** The id under which the outbox keeps the draft, once another tab writes in the same chat. */
  const ownId = useRef<string>(null)

  function store(name: string, content: ComposerDraft | null): void {
    if (ownId.current === null) {
      writeDraft(context, name, content)
    } else if (content !== null && !isBlankDraft(content)) {
      outbox.hold(name, ownId.current, content)
    } else {
      outbox.settle(ownId.current)
      ownId.current = null
    }
  }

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
    if (draft !== last.draft) hasChanged.current = true
    // A new chat gets its id with its first question.
    // Once the question is sent, another tab's can stand there.
    if (chat !== last.chat && !isBlankDraft(last.draft)) store(last.chat, null)
    if (draft !== last.draft || account !== last.account || chat !== last.chat) store(chat, draft)
  })

  const makeWay = useEffectEvent((event: StorageEvent) => {
    // Changes to a question that was sent would come back below the question itself.
    if (original !== undefined || ownId.current !== null) return
    if (!hasChanged.current || isBlankDraft(draft)) return
    if (!isDraftReplaced(context, chat, draft, event)) return
    ownId.current = crypto.randomUUID()
    store(chat, draft)
  })
  useEffect(() => {
    window.addEventListener('storage', makeWay)
    return () => {
      window.removeEventListener('storage', makeWay)
      if (ownId.current !== null) outbox.giveBack(ownId.current)
    }
  }, [outbox])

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
