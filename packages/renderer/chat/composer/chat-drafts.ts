import type { Question } from '../engine/agent-chat-request'
import { isBlankQuestion } from './join-questions'

/** Unsent questions by chat, so that a look at another page does not cost them. Kept in memory only. */
const drafts = new Map<string, Question>()

const BLANK: Question = { query: '' }

type DraftMessage =
  | { readonly type: 'claim'; readonly chat: string }
  | { readonly type: 'draft'; readonly chat: string; readonly draft: Question }

let isAnswering = false

const openChannel = () => new BroadcastChannel('tessaloom.chat-drafts')

export function readDraft(chat: string): Question {
  return drafts.get(chat) ?? BLANK
}

export function keepDraft(chat: string, draft: Question = BLANK): void {
  if (isBlankQuestion(draft)) drafts.delete(chat)
  else drafts.set(chat, draft)
  if (!isAnswering) answerClaims()
}

function answerClaims(): void {
  isAnswering = true
  const channel = openChannel()
  channel.onmessage = ({ data }: MessageEvent<DraftMessage>) => {
    const draft = drafts.get(data.chat)
    if (data.type !== 'claim' || draft === undefined) return
    drafts.delete(data.chat)
    channel.postMessage({ type: 'draft', chat: data.chat, draft } satisfies DraftMessage)
  }
}

/** Takes the chat's draft over from the window that showed it before. Call the result to stop waiting for it. */
export function claimDraft(chat: string, onDraft: (draft: Question) => void): () => void {
  const channel = openChannel()
  channel.onmessage = ({ data }: MessageEvent<DraftMessage>) => {
    if (data.type === 'draft' && data.chat === chat) onDraft(data.draft)
  }
  channel.postMessage({ type: 'claim', chat } satisfies DraftMessage)
  return () => channel.close()
}
