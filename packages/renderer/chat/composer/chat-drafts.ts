/** Unsent text by chat, so that a look at another page does not cost it. Kept in memory only. */
const drafts = new Map<string, string>()

type DraftMessage =
  | { readonly type: 'claim'; readonly chat: string }
  | { readonly type: 'draft'; readonly chat: string; readonly text: string }

let isAnswering = false

const openChannel = () => new BroadcastChannel('tessaloom.chat-drafts')

export function readDraft(chat: string): string {
  return drafts.get(chat) ?? ''
}

export function keepDraft(chat: string, text: string): void {
  if (text === '') drafts.delete(chat)
  else drafts.set(chat, text)
  if (!isAnswering) answerClaims()
}

function answerClaims(): void {
  isAnswering = true
  const channel = openChannel()
  channel.onmessage = ({ data }: MessageEvent<DraftMessage>) => {
    const text = readDraft(data.chat)
    if (data.type !== 'claim' || text === '') return
    drafts.delete(data.chat)
    channel.postMessage({ type: 'draft', chat: data.chat, text } satisfies DraftMessage)
  }
}

/** Takes the chat's text over from the window that showed it before. Call the result to stop waiting for it. */
export function claimDraft(chat: string, onText: (text: string) => void): () => void {
  const channel = openChannel()
  channel.onmessage = ({ data }: MessageEvent<DraftMessage>) => {
    if (data.type === 'draft' && data.chat === chat) onText(data.text)
  }
  channel.postMessage({ type: 'claim', chat } satisfies DraftMessage)
  return () => channel.close()
}
