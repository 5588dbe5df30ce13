import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { type CalendarEditorForm, isFormDirty } from '../editor/editor-form'
import type { CalendarEvent, CalendarEventDraft, CalendarEventPatch, ScopeChoice } from '../model/calendar-event'
import type { NewTodo } from '../todos/grouped-todos'

export interface DetailCard {
  readonly eventId: string
  readonly anchor: DOMRect
  /** Stays when the event only gets another id. */
  readonly key: number
}

export type NewEntry = CalendarEventDraft | NewTodo

/** What a save, a drop or a deletion sends. */
export type EntryChange = { readonly key: string } & (
  | { readonly created: NewEntry }
  | { readonly event: CalendarEvent; readonly patch: CalendarEventPatch }
  | { readonly event: CalendarEvent; readonly removed: ScopeChoice }
)

export interface EditorCard {
  readonly form: CalendarEditorForm
  readonly initial: CalendarEditorForm
  readonly key: number
  /** The edited event. It may be outside the shown period. */
  readonly edited?: CalendarEvent | undefined
  /** The user has saved it, but in vain. When it is closed, it waits to be opened again. */
  readonly isUnsaved?: boolean
  /** The save had no answer, and cannot be repeated: it could be made twice. */
  readonly isMaybeSaved?: boolean
}

/** A card whose change is on its way. */
export interface SavingCard extends EditorCard {
  readonly change: EntryChange
  /** An answer was lost, and the change is sent again. */
  readonly isUnanswered?: boolean
}

export const isUnanswered = (saving: readonly SavingCard[]) => saving.some((card) => card.isUnanswered)

export type CardState = ReturnType<typeof createCardState>

/**
 * Which card floats over the grid: the detail of an event or the editor, never both. `isWriting` tells whether the focus
 * is in a text, from which an editor that opens by itself would take the next words.
 */
export function createCardState(isWriting: () => boolean) {
  const detail = createExternalStore<DetailCard | null>(null)
  const editor = createExternalStore<EditorCard | null>(null)
  /** What waits for the answer to "Discard the unsaved event?". */
  const heldAction = createExternalStore<(() => void) | null>(null)
  let lastKey = 0

  /** In the order in which they go out. */
  const saving = createExternalStore<readonly SavingCard[]>([])
  /** Unsaved editors that are not open. The page lists them. */
  const waiting = createExternalStore<readonly EditorCard[]>([])

  const closeDetail = () => detail.set(null)

  function closeEditor(): void {
    heldAction.set(null)
    editor.set(null)
  }

  /** The open card, if it holds changes that are not being saved. */
  function changedCard(): EditorCard | null {
    const card = editor.get()
    if (card === null) return null
    // An event without a title is one, too.
    const isNewEntry = card.isUnsaved && card.form.editEventId === undefined
    return isNewEntry || isFormDirty(card.form, card.initial) ? card : null
  }

  /** Whether changes are lost when the editor closes. */
  function isDirty(): boolean {
    const card = changedCard()
    return card !== null && !card.isUnsaved
  }

  function leaveEditor(): void {
    const card = changedCard()
    if (card?.isUnsaved) waiting.set([...waiting.get(), card])
    closeEditor()
  }

  /** Closes the editor and runs the action, after asking if that would lose changes. */
  function guardAction(action: () => void = () => {}): void {
    function proceed(): void {
      leaveEditor()
      action()
    }
    if (isDirty()) heldAction.set(proceed)
    else proceed()
  }

  return {
    detail,
    editor,
    heldAction,
    saving,
    waiting,
    isDirty,
    guardAction,
    closeDetail,
    closeEditor,
    leaveEditor,

    openDetail(eventId: string, element: Element): void {
      const anchor = element.getBoundingClientRect()
      guardAction(() => detail.set({ eventId, anchor, key: ++lastKey }))
    },

    openEditor(form: CalendarEditorForm, edited?: CalendarEvent): void {
      guardAction(() => {
        closeDetail()
        editor.set({ form, initial: form, key: ++lastKey, edited })
      })
    },

    /** Brings back an editor whose save failed. It waits while another one is open or the user writes elsewhere. */
    restoreEditor(card: EditorCard): void {
      const restored = { ...card, key: ++lastKey }
      if (editor.get() !== null || isWriting()) {
        waiting.set([...waiting.get(), restored])
        return
      }
      closeDetail()
      editor.set(restored)
    },

    openUnsaved(card: EditorCard): void {
      guardAction(() => {
        closeDetail()
        editor.set({ ...card, key: ++lastKey })
        waiting.set(waiting.get().filter((other) => other !== card))
      })
    },

    closeCard({ key }: EditorCard): void {
      if (editor.get()?.key === key) closeEditor()
      else waiting.set(waiting.get().filter((other) => other.key !== key))
    },

    /** Keeps the card with its change until `end` is called. */
    holdForSave(card: EditorCard, change: EntryChange) {
      const key = ++lastKey
      saving.set([...saving.get(), { ...card, isUnsaved: true, change, key }])
      const onLost = () => saving.set(saving.get().map((it) => (it.key === key ? { ...it, isUnanswered: true } : it)))
      const end = () => saving.set(saving.get().filter((it) => it.key !== key))
      return { onLost, end }
    },

    /** Changes the events on which the changes build that are on their way. */
    rebase(change: (event: CalendarEvent) => CalendarEvent): void {
      const rebased = (card: SavingCard) =>
        'event' in card.change ? { ...card, change: { ...card.change, event: change(card.change.event) } } : card
      saving.set(saving.get().map(rebased))
    },

    /** What would be lost with the page. */
    unsavedCards(): readonly (EditorCard | SavingCard)[] {
      const open = changedCard()
      return [...saving.get(), ...waiting.get(), ...(open ? [open] : [])]
    },

    changeForm(change: (form: CalendarEditorForm) => CalendarEditorForm): void {
      const card = editor.get()
      if (card !== null) editor.set({ ...card, form: change(card.form) })
    },
  }
}
