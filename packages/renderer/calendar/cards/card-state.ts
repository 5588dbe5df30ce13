import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { Off } from '#shared/state/disposables'
import { type CalendarEditorForm, isFormDirty } from '../editor/editor-form'
import type { CalendarEvent } from '../model/calendar-event'

export interface DetailCard {
  readonly eventId: string
  readonly anchor: DOMRect
  /** Stays when the event only gets another id. */
  readonly key: number
}

export interface EditorCard {
  readonly form: CalendarEditorForm
  readonly initial: CalendarEditorForm
  readonly key: number
  /** The edited event, once a save of it has failed: it may be outside the shown period. */
  readonly edited?: CalendarEvent | undefined
}

export type CardState = ReturnType<typeof createCardState>

/** Which card floats over the grid: the detail of an event or the editor, never both. */
export function createCardState() {
  const detail = createExternalStore<DetailCard | null>(null)
  const editor = createExternalStore<EditorCard | null>(null)
  /** What waits for the answer to "Discard the unsaved event?". */
  const heldAction = createExternalStore<(() => void) | null>(null)
  let lastKey = 0

  /** Closed editors whose save is not answered yet. */
  const saving = createExternalStore<readonly EditorCard[]>([])
  /** Editors that come back once the open one is closed. */
  const returning = createExternalStore<readonly EditorCard[]>([])

  const closeDetail = () => detail.set(null)

  function closeEditor(): void {
    heldAction.set(null)
    editor.set(null)
  }

  function isDirty(): boolean {
    const card = editor.get()
    return card !== null && isFormDirty(card.form, card.initial)
  }

  /** Closes the editor and runs the action, after asking if that would lose changes. */
  function guardAction(action: () => void = () => {}): void {
    function proceed(): void {
      closeEditor()
      action()
    }
    if (isDirty()) heldAction.set(proceed)
    else proceed()
  }

  function openReturning(): void {
    const [next, ...others] = returning.get()
    if (next === undefined || editor.get() !== null) return
    closeDetail()
    editor.set({ ...next, key: ++lastKey })
    returning.set(others)
  }
  editor.subscribe(() => queueMicrotask(openReturning))

  return {
    detail,
    editor,
    heldAction,
    saving,
    returning,
    isDirty,
    guardAction,
    closeDetail,
    closeEditor,

    openDetail(eventId: string, element: Element): void {
      const anchor = element.getBoundingClientRect()
      guardAction(() => detail.set({ eventId, anchor, key: ++lastKey }))
    },

    openEditor(form: CalendarEditorForm): void {
      guardAction(() => {
        closeDetail()
        editor.set({ form, initial: form, key: ++lastKey })
      })
    },

    /** Brings back an editor whose save failed, once the user has finished with the one that is open. */
    restoreEditor(card: EditorCard): void {
      returning.set([...returning.get(), card])
      openReturning()
    },

    /** Counts the card's text as unsaved until the returned function is called. */
    holdForSave(card: EditorCard): Off {
      saving.set([...saving.get(), card])
      return () => saving.set(saving.get().filter((other) => other !== card))
    },

    /** What would be lost with the page. */
    unsavedCards(): readonly EditorCard[] {
      const open = editor.get()
      return [...(open !== null && isDirty() ? [open] : []), ...returning.get(), ...saving.get()]
    },

    changeForm(change: (form: CalendarEditorForm) => CalendarEditorForm): void {
      const card = editor.get()
      if (card !== null) editor.set({ ...card, form: change(card.form) })
    },
  }
}
