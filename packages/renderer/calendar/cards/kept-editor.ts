import { z } from 'zod'
import { readAccountScopedStorage, writeAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { createUnsavedKeeper } from '#renderer/shell/leave/unsaved-keeper'
import { isDay } from '#shared/calendar-domain/day'
import type { CardState, EditorCard } from './card-state'

const KEY_PREFIX = 'tessaloom.calendar.unsaved:'

const day = z.string().refine(isDay)
const formSchema = z.looseObject({ kind: z.enum(['event', 'todo']), title: z.string(), day, endDate: day })
const cardSchema = z.custom<EditorCard>(
  (card) => z.looseObject({ form: formSchema, initial: formSchema }).safeParse(card).success,
)

/** What is in the editor when it ends unasked is kept on this device until the same account is there again. */
export function createKeptEditor(cards: CardState, token: string) {
  const keeper = createUnsavedKeeper(KEY_PREFIX, token, () =>
    cards.isDirty() ? JSON.stringify(cards.editor.get()) : null,
  )
  // A save can fail after the page has gone.
  cards.editor.subscribe(keeper.update)

  return {
    /** Call it once the account is known. */
    bringBack(): void {
      const text = readAccountScopedStorage(KEY_PREFIX, null, token)
      if (text === null) return
      writeAccountScopedStorage(KEY_PREFIX, null, token)
      const card = parseCard(text)
      if (card !== null) cards.restoreEditor(card)
    },
  }
}

function parseCard(text: string): EditorCard | null {
  try {
    return cardSchema.parse(JSON.parse(text))
  } catch {
    // An older version can have written it, for a form that is gone.
    return null
  }
}
