import { currentAccessToken } from '#renderer/foundation/session/session'
import type { CardState, EditorCard } from '../cards/card-state'

const RETRY_MS = 5000

interface ResendOptions {
  readonly cards: CardState
  readonly token: string
  /** Fails while the backend cannot be read. */
  canRepeat(card: EditorCard): Promise<boolean>
  repeat(card: EditorCard): void
}

/** Repeats the saves that had no answer, once the backend can be read. */
export function resendEvents({ cards, token, canRepeat, repeat }: ResendOptions): void {
  let isScheduled = false

  /** The account's next session finds them on disk. */
  const unanswered = () =>
    currentAccessToken() === token ? cards.waiting.get().filter((card) => card.isUnanswered) : []

  /** The later edits of an event wait for its first: they can build on it, or must not replace it unseen. */
  function isNext({ form }: EditorCard): boolean {
    const isSameEvent = (other: EditorCard) => other.form.editEventId === form.editEventId
    const first = [...cards.saving.get(), ...unanswered()].find(isSameEvent)
    return form.editEventId === undefined || first?.form === form
  }

  async function resendNow(card: EditorCard): Promise<void> {
    const isRepeatable = await canRepeat(card)
    // The user can have opened it meanwhile.
    if (!unanswered().includes(card)) return
    if (isRepeatable) repeat(card)
    else cards.leaveToUser(card)
  }

  async function resend(): Promise<void> {
    await Promise.allSettled(unanswered().filter(isNext).map(resendNow))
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
