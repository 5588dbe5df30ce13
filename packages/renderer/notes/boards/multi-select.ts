import { useEffect, useSyncExternalStore } from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'

/** The ids of the selected notes, in the order of choosing; null while multi-select mode is off. */
export const multiSelection = createExternalStore<ReadonlySet<string> | null>(null)

/** While set, a click neither opens nor selects a note. A drag sets it, since a drop ends in a click. */
export const suppressNoteOpen = createExternalStore(false)

export function exitMultiSelect(): void {
  multiSelection.set(null)
}

/** Turns the mode on if it is off. */
export function toggleNoteSelection(noteId: string): void {
  const ids = new Set(multiSelection.get())
  if (!ids.delete(noteId)) ids.add(noteId)
  multiSelection.set(ids)
}

/** Whether the note is selected; null outside multi-select mode. Only the notes that change re-render. */
export function useNoteSelection(noteId: string): boolean | null {
  return useSyncExternalStore(multiSelection.subscribe, () => multiSelection.get()?.has(noteId) ?? null)
}

/** Ends the mode on Escape, when the list changes and when the page goes. */
export function useBoardMultiSelectLifetime(searchKey: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cleanup is to run for each new list
  useEffect(() => {
    function exitOnEscape({ key, defaultPrevented }: KeyboardEvent): void {
      if (key === 'Escape' && !defaultPrevented && !isEscapeOwnedElsewhere()) exitMultiSelect()
    }
    // Captured, because a dialog that this key closes is gone by the time the event bubbles.
    window.addEventListener('keydown', exitOnEscape, true)
    return () => {
      window.removeEventListener('keydown', exitOnEscape, true)
      exitMultiSelect()
    }
  }, [searchKey])
}
