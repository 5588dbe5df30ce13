import { useStore } from '#renderer/foundation/browser/use-store'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { InterfaceIconTrash, InterfaceIconUndo } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/note-actions'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { Button } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { exitMultiSelect, multiSelection } from '../multi-select'
import { useBoardActions } from './board-actions'
import { usePendingAction } from './use-pending-action'

/** Floats over the page's header while notes are being selected. A failed action keeps the selection. */
export function BoardMultiSelectBar() {
  const { actions, isDeletedView, confirmRemoval } = useBoardActions()
  const selection = useStore(multiSelection)
  const { pending, run } = usePendingAction<'restore'>()
  if (selection === null) return null

  const noteIds = [...selection]
  const isDisabled = pending !== null || noteIds.length === 0

  async function restore(): Promise<void> {
    if (await run('restore', () => actions.restore(noteIds))) exitMultiSelect()
  }

  return (
    <div className="pointer-events-none absolute inset-x-0 top-0 z-30 flex h-12 items-center gap-2 px-3">
      <WorkspaceHeaderSpace firstVisible />
      <div
        role="toolbar"
        aria-label={m.notesSelectionBar()}
        className="app-no-drag pointer-events-auto -ms-1 flex h-9 min-w-0 flex-1 items-center gap-2 rounded-lg bg-popover px-1 shadow-raised transition-opacity duration-panel starting:opacity-0"
      >
        <Button variant="ghost" onClick={exitMultiSelect}>
          <ControlIconClose />
          {m.notesEndSelection()}
        </Button>
        <span role="status" className="me-auto truncate text-row font-medium tabular-nums">
          {m.notesSelected({ count: noteIds.length })}
        </span>
        {isDeletedView && (
          <Button variant="secondary" disabled={isDisabled} onClick={restore}>
            {pending === null ? <InterfaceIconUndo /> : <Spinner className="size-3.5" />}
            {m.notesRestore()}
          </Button>
        )}
        <Button
          variant="destructive"
          disabled={isDisabled}
          onClick={() => confirmRemoval(noteIds, { onRemoved: exitMultiSelect })}
        >
          <InterfaceIconTrash />
          {isDeletedView ? m.notesDelete() : m.notesTrash()}
        </Button>
      </div>
    </div>
  )
}
