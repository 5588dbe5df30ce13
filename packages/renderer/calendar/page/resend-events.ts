import { currentAccessToken } from '#renderer/foundation/session/session'
import type { CardState, EditorCard } from '../cards/card-state'
import type { SaveOutcome } from '../data/is-stored'

const RETRY_MS = 5000

interface ResendOptions {
  readonly cards: CardState
  readonly token: string
  findOutcome(card: EditorCard): Promise<SaveOutcome>
  save(card: EditorCard, cached: EditorCard['edited']): Promise<unknown>
}

/** Repeats the saves that had no answer, once the backend can be read. */
export function resendEvents({ cards, token, findOutcome, save }: ResendOptions): void {
  let isScheduled = false

  /** The account's next session finds them on disk. */
  const unanswered = () =>
    currentAccessToken() === token ? cards.waiting.get().filter((card) => card.isUnanswered) : []

  async function resend(): Promise<void> {
    // A save ends what is being read, so all of it is read first.
    const reads = unanswered().map(async (card) => ({ card, outcome: await findOutcome(card) }))
    for (const read of await Promise.allSettled(reads)) {
      // The user can have opened it meanwhile.
      if (read.status === 'rejected' || !unanswered().includes(read.value.card)) continue
      const { card, outcome } = read.value
      if (outcome === 'saved') cards.closeCard(card)
      else if (outcome === 'unsaved') void save(card, card.edited)
      else cards.leaveToUser(card)
    }
    isScheduled = false
    schedule()
  }

  function schedule(): void {
    if (isScheduled || unanswered().length === 0) return
    isScheduled = true
    setTimeout(() => void resend(), RETRY_MS)
  }

  cards.waiting.subscribe(schedule)
}
