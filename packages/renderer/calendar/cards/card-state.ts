import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { Sent } from '#renderer/foundation/changes/send-once'
import { type CalendarEditorForm, isFormDirty } from '../editor/editor-form'
import type { CalendarEvent, CalendarEventDraft, CalendarEventPatch } from '../model/calendar-event'
import type { NewTodo } from '../todos/grouped-todos'

export interface DetailCard {
  readonly eventId: string
  readonly anchor: DOMRect
  /** Stays when the event only gets another id. */
  readonly key: number
}

export type NewEntry = CalendarEventDraft | NewTodo

/** The last save of an event, while no answer has come. */
export interface SentEdit {
  readonly edited: CalendarEvent
  readonly patch: CalendarEventPatch
  readonly form: CalendarEditorForm
  readonly key: string
}

export interface EditorCard {
  readonly form: CalendarEditorForm
  readonly initial: CalendarEditorForm
  readonly key: number
  /** The edited event, once a save of it has failed: it may be outside the shown period. */
  readonly edited?: CalendarEvent | undefined
  /** The user has saved it, but in vain. When it is closed, it waits to be opened again. */
  readonly isUnsaved?: boolean
  /** The save had no answer. It is repeated without the user, who takes it over by changing the text. */
  readonly isUnanswered?: boolean
  /** The save had no answer, and cannot be repeated: it could be made twice. */
  readonly isMaybeSaved?: boolean
  /** What was sent of a new entry. */
  readonly sent?: Sent<NewEntry> | undefined
  readonly sentEdit?: SentEdit | undefined
}

/** A card while it is being saved. */
export interface SaveHold {
  readonly card: EditorCard
  change(part: Partial<EditorCard>): void
  end(): void
}

/** Cards are sent again in the order in which they were opened: an edit can build on the one before. */
const byKey = (a: EditorCard, b: EditorCard) => a.key - b.key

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

  /** Editors whose save is not answered yet. That of a todo can still be open. */
  const saving = createExternalStore<readonly EditorCard[]>([])
  /** Unsaved editors that are not open. The page lists them. */
  const waiting = createExternalStore<readonly EditorCard[]>([])

  const savingOf = (card: EditorCard) => saving.get().find(({ key }) => key === card.key)

  const closeDetail = () => detail.set(null)

  function closeEditor(): void {
    heldAction.set(null)
    editor.set(null)
  }

  /** The open card, if it holds changes that are not being saved. */
  function changedCard(): EditorCard | null {
    const card = editor.get()
    if (card === null) return null
    const sending = savingOf(card)
    // It can hold newer words than those that are being saved.
    if (sending) return isFormDirty(card.form, sending.form) ? { ...card, isUnsaved: false, sent: sending.sent } : null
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
    isBeingSaved: (card: EditorCard) => savingOf(card) !== undefined,
    isDirty,
    guardAction,
    closeDetail,
    closeEditor,
    leaveEditor,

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

    /**
     * Brings back an editor whose save failed. It waits while another one is open, while the user writes elsewhere, or
     * when the save is repeated anyway.
     */
    restoreEditor(card: EditorCard): void {
      const restored = { ...card, key: (card.isUnanswered && card.key) || ++lastKey }
      if (card.isUnanswered || editor.get() !== null || isWriting()) {
        waiting.set([...waiting.get(), restored].toSorted(byKey))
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

    /** The save is no longer repeated without the user. */
    leaveToUser(card: EditorCard): void {
      waiting.set(waiting.get().map((other) => (other === card ? { ...card, isUnanswered: false } : other)))
    },

    closeCard({ key }: EditorCard): void {
      if (editor.get()?.key === key) closeEditor()
      else waiting.set(waiting.get().filter((other) => other.key !== key))
    },

    /** Counts the card's text as unsaved until the hold ends. */
    holdForSave(opened: EditorCard): SaveHold {
      let card = opened
      saving.set([...saving.get(), card])
      return {
        get card() {
          return card
        },
        change(part) {
          const former = card
          card = { ...card, ...part }
          saving.set(saving.get().map((other) => (other === former ? card : other)))
        },
        end: () => saving.set(saving.get().filter((other) => other !== card)),
      }
    },

    /** What would be lost with the page. */
    unsavedCards(): readonly EditorCard[] {
      const open = changedCard()
      const older = saving.get().filter(({ key }) => key !== open?.key)
      const others = [...waiting.get(), ...older].toSorted(byKey)
      return open === null ? others : [open, ...others]
    },

    changeForm(change: (form: CalendarEditorForm) => CalendarEditorForm): void {
      const card = editor.get()
      if (card !== null) editor.set({ ...card, form: change(card.form), isUnanswered: false })
    },
  }
}
