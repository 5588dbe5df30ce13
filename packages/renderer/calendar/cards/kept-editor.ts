import { z } from 'zod'
import { createContentLeaveScope } from '#renderer/shell/leave/content-leave-scope'
import { leaveRegistry } from '#renderer/shell/leave/leave-registry'
import { ANSWER_BUDGET_MS, createUnsavedKeeper, hasUnsaved, takeUnsaved } from '#renderer/shell/leave/unsaved-keeper'
import { createDeferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'
import { isDay } from '#shared/calendar-domain/day'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { type CardState, type EditorCard, isUnanswered, type SavingCard } from './card-state'

const KEY_PREFIX = 'tessaloom.calendar.unsaved:'

const day = z.string().refine(isDay)
const formSchema = z.looseObject({ kind: z.enum(['event', 'todo']), title: z.string(), day, endDate: day })
const cardSchema = z.custom<EditorCard>(
  (card) => z.looseObject({ form: formSchema, initial: formSchema }).safeParse(card).success,
)

/** Whether the account has left an entry that is still to be saved. */
export function hasUnansweredCards(token: string): boolean {
  return hasUnsaved(KEY_PREFIX, token, (text) => parseCards(text).some((card) => 'change' in card))
}

/** What is unsaved is kept on this device, and is back in the editor when a page or session has ended with it. */
export function createKeptEditor(cards: CardState, token: string, resume: (card: SavingCard) => void) {
  const keeper = createUnsavedKeeper(KEY_PREFIX, token)
  function keep(): void {
    const unsaved = cards.unsavedCards()
    keeper.keep(unsaved.length > 0 ? JSON.stringify(unsaved) : null)
  }
  for (const store of [cards.editor, cards.waiting, cards.saving]) store.subscribe(keep)

  // Without a connection there is nothing to wait for.
  const isAnswered = () => cards.saving.get().length === 0 || isUnanswered(cards.saving.get())

  async function waitForAnswers(): Promise<boolean> {
    const answered = createDeferred<void>()
    const off = cards.saving.subscribe(() => isAnswered() && answered.resolve())
    await withinBudget(answered.promise, ANSWER_BUDGET_MS)
    off()
    return true
  }

  const scope = createContentLeaveScope({ getTarget: () => null })
  const guard = {
    get current() {
      return isAnswered() ? null : { save: waitForAnswers }
    },
  }
  scope.register({ kind: 'save', guard })
  leaveRegistry.registerObserver(scope)

  return {
    isKept: keeper.isKept,

    /** Call it once the account is known and the drafts are restored. */
    bringBack: () =>
      takeUnsaved(KEY_PREFIX, token, (text) => {
        for (const card of parseCards(text)) 'change' in card ? resume(card) : cards.restoreEditor(card)
        return true
      }),
  }
}

function parseCards(text: string): readonly (EditorCard | SavingCard)[] {
  // An older version can have written it, for a form that is gone.
  const cards = parseJsonAs(z.array(cardSchema), text) ?? []
  // Their old keys may be those of other editors by now.
  return cards.map((card) => ({ ...card, key: 0 }))
}
