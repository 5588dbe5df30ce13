import { useEffect, useRef } from 'react'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { useStore } from '#renderer/foundation/browser/use-store'
import { calendarNotSaved, calendarNotSavedRetrying, calendarUntitled } from '#renderer/messages/calendar'
import { todoUntitled } from '#renderer/messages/todos'
import { Button } from '#renderer/ui/button'
import { isFocusFree } from '#renderer/ui/focus-return'
import { type EditorCard, isUnanswered } from '../cards/card-state'
import { useCalendarSession } from '../page/calendar-session'

export const UNSAVED_ENTRIES_ID = 'calendar-unsaved-entries'

/** What is not saved yet. An entry whose save has failed opens in the editor, where it can be changed or saved again. */
export function UnsavedEntries() {
  const { cards } = useCalendarSession()
  const waiting = useStore(cards.waiting)
  const saving = useStore(cards.saving)
  // Without an answer, the later changes wait as well.
  const entries: readonly EditorCard[] = isUnanswered(saving) ? [...waiting, ...saving] : waiting
  const latest = waiting.at(-1)
  const latestButton = useRef<HTMLButtonElement>(null)
  // The button that has opened the editor is gone when the entry comes back.
  useEffect(() => {
    if (latest !== undefined && isFocusFree()) latestButton.current?.focus()
  }, [latest])
  if (entries.length === 0) return null
  return (
    <div
      id={UNSAVED_ENTRIES_ID}
      role="status"
      className="mx-3 mb-1 flex max-h-24 shrink-0 flex-wrap items-center gap-1 overflow-y-auto rounded-md bg-warning-mark/12 py-1 ps-3 pe-1 text-xs text-warning"
    >
      <span className="me-1">{waiting.length === 0 ? calendarNotSavedRetrying() : calendarNotSaved()}</span>
      {entries.map((card) => (
        <Button
          key={card.key}
          ref={card === latest ? latestButton : undefined}
          variant="outline"
          size="sm"
          className="max-w-56"
          disabled={!waiting.includes(card)}
          // A press leaves the focus where the user types.
          onMouseDown={keepFocus}
          onClick={() => cards.openUnsaved(card)}
        >
          <span className="truncate">
            {card.form.title.trim() || (card.form.kind === 'todo' ? todoUntitled() : calendarUntitled())}
          </span>
        </Button>
      ))}
    </div>
  )
}
