import { z } from 'zod'
import { readAccountScopedStorage, writeAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { createContentLeaveScope } from '#renderer/shell/leave/content-leave-scope'
import { leaveRegistry } from '#renderer/shell/leave/leave-registry'
import { createUnsavedKeeper } from '#renderer/shell/leave/unsaved-keeper'
import { createDeferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'
import { isDay } from '#shared/calendar-domain/day'
import type { CalendarEditorForm } from '../editor/editor-form'
import type { CardState, EditorCard } from './card-state'

const KEY_PREFIX = 'tessaloom.calendar.unsaved:'

const day = z.string().refine(isDay)
const formSchema = z.looseObject({ kind: z.enum(['event', 'todo']), title: z.string(), day, endDate: day })
const cardSchema = z.custom<EditorCard>(
  (card) => z.looseObject({ form: formSchema, initial: formSchema }).safeParse(card).success,
)

/** How long leaving, or an editor that comes back, waits for the backend. A shutdown does not wait much longer. */
const ANSWER_BUDGET_MS = 4000

/** What is unsaved when the page ends is kept on this device until the same account is there again. */
export function createKeptEditor(
  cards: CardState,
  token: string,
  isStored: (form: CalendarEditorForm) => Promise<boolean>,
) {
  const keeper = createUnsavedKeeper(KEY_PREFIX, token, () => {
    const unsaved = cards.unsavedCards()
    return unsaved.length > 0 ? JSON.stringify(unsaved) : null
  })
  // A save can fail after the page has gone.
  for (const store of [cards.editor, cards.returning, cards.saving]) store.subscribe(keeper.update)

  const isAnswered = () => cards.saving.get().length === 0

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

  /** The answer to its save can have been lost with the page. */
  async function wasSaved({ form }: EditorCard): Promise<boolean> {
    if (form.kind === 'todo' || form.editEventId !== undefined) return false
    const outcome = await withinBudget(isStored(form), ANSWER_BUDGET_MS)
    return outcome.kind === 'completed' && outcome.value
  }

  return {
    /** Call it once the account is known. */
    async bringBack(): Promise<void> {
      const text = readAccountScopedStorage(KEY_PREFIX, null, token)
      if (text === null) return
      writeAccountScopedStorage(KEY_PREFIX, null, token)
      const kept = parseCards(text).map((card) => ({ card, endHold: cards.holdForSave(card) }))
      for (const { card, endHold } of kept) {
        if (!(await wasSaved(card))) cards.restoreEditor(card)
        endHold()
      }
    },
  }
}

function parseCards(text: string): readonly EditorCard[] {
  try {
    // An older version kept one card, without a list.
    return z.array(cardSchema).parse([JSON.parse(text)].flat())
  } catch {
    // An older version can have written it, for a form that is gone.
    return []
  }
}
