import type { MouseEvent } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { cardSelected } from '#renderer/messages/boards'
import { takeRowFocus } from '#renderer/shell/frame/next-page-focus'
import { useBoardActions } from './actions/board-actions'
import {
  multiSelection,
  selectNoteRange,
  suppressNoteOpen,
  toggleNoteSelection,
  useNoteSelection,
} from './multi-select'

/** The props that every row and card spreads on its link or button. A click that selects has its default prevented. */
export function useNoteControlProps(noteId: string) {
  const { isDeletedView } = useBoardActions()
  const isSelecting = useNoteSelection(noteId) !== null

  function onClick(event: MouseEvent): void {
    if (event.defaultPrevented) return
    if (suppressNoteOpen.get()) {
      event.preventDefault()
      event.stopPropagation()
    } else if (event.shiftKey) {
      event.preventDefault()
      selectNoteRange(noteId)
    } else if (multiSelection.get() !== null || event.metaKey || event.ctrlKey) {
      event.preventDefault()
      toggleNoteSelection(noteId)
    }
  }

  return {
    ref(control: HTMLElement | null): void {
      // The list first has to know its rows.
      if (control !== null && takeRowFocus(noteId)) requestAnimationFrame(() => control.focus({ preventScroll: true }))
    },
    'data-content-window-id': noteId,
    // A note in the trash cannot be detached into a window.
    'data-content-window-kind': isDeletedView ? undefined : 'note',
    'data-content-window-disabled': isSelecting ? '' : undefined,
    draggable: false,
    onClick,
  }
}

/** The check mark of a row or card in multi-select mode. */
export function SelectionMark({ isSelected, className }: { isSelected: boolean; className: string }) {
  const look = isSelected ? 'bg-primary text-primary-foreground' : 'border border-input bg-card'
  return (
    <span className={`grid size-4.5 shrink-0 place-items-center rounded-full ${look} ${className}`}>
      {isSelected && (
        <>
          <ControlIconCheck className="size-3.5" />
          <span className="sr-only">{cardSelected()}</span>
        </>
      )}
    </span>
  )
}
