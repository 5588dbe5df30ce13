import { Menu } from '@base-ui/react/menu'
import { useRouter } from '@tanstack/react-router'
import { startTransition } from 'react'
import { useIsMobile } from '#renderer/foundation/browser/use-is-mobile'
import { useStore } from '#renderer/foundation/browser/use-store'
import { InterfaceIconBulletList, InterfaceIconGridView, InterfaceIconSidePanel } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/sidebar'
import { type BoardsViewMode, boardsSortMode, boardsViewMode } from '#renderer/notes/boards/boards-preferences'
import { type BoardsSearch, validateNoteListSearch } from '#renderer/notes/boards/boards-search'
import type { RouteSearch } from '#renderer/shell/route-targets'
import {
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
} from '#renderer/ui/dropdown-menu'
import { NOTE_SORT_MODE } from '#shared/backend-api/notes'
import { notesListTarget } from './destinations'
import { resolveSelectionCarry } from './view-mode-carry'

const VIEW_MODES = [
  { mode: 'list', label: m.sidebarViewList, Icon: InterfaceIconBulletList },
  { mode: 'masonry', label: m.sidebarViewMasonry, Icon: InterfaceIconGridView },
  { mode: 'split', label: m.sidebarViewSplit, Icon: InterfaceIconSidePanel },
] as const

const VIEW_OPTION = [
  'flex min-w-0 flex-1 basis-0 cursor-default flex-col items-center gap-1 rounded-md px-1 py-2 text-xs',
  'text-muted-foreground outline-ring -outline-offset-2 select-none focus-visible:outline-2',
  'data-highlighted:bg-foreground/5 data-checked:bg-accent data-checked:font-medium data-checked:text-foreground',
].join(' ')

function useBoardsViewModeWithCarry(): (mode: BoardsViewMode) => void {
  const router = useRouter()
  const replaceWith = (search: BoardsSearch) => void router.navigate({ ...notesListTarget(search), replace: true })
  return (mode) => {
    boardsViewMode.set(mode)
    const { pathname, search }: { pathname: string; search: RouteSearch } = router.state.location
    const carry = resolveSelectionCarry(mode, pathname, search)
    if (carry.kind === 'carry') replaceWith({ selected: carry.noteId, ...(carry.deleted && { deleted: true }) })
    if (carry.kind === 'clearSelected') replaceWith(validateNoteListSearch(search))
  }
}

/** The content of the notes row's menu: how the notes are shown and sorted. */
export function NotesViewOptions() {
  const viewMode = useStore(boardsViewMode)
  const sortMode = useStore(boardsSortMode)
  const setViewMode = useBoardsViewModeWithCarry()
  const isNarrow = useIsMobile()
  const offered = VIEW_MODES.filter(({ mode }) => mode !== 'split' || !isNarrow)

  return (
    <>
      <DropdownMenuRadioGroup value={isNarrow && viewMode === 'split' ? 'list' : viewMode} onValueChange={setViewMode}>
        <DropdownMenuLabel>{m.sidebarView()}</DropdownMenuLabel>
        <div className="flex gap-1">
          {offered.map(({ mode, label, Icon }) => (
            <Menu.RadioItem key={mode} value={mode} className={VIEW_OPTION}>
              <Icon />
              <span className="max-w-full truncate">{label()}</span>
            </Menu.RadioItem>
          ))}
        </div>
      </DropdownMenuRadioGroup>
      <DropdownMenuSeparator />
      <DropdownMenuRadioGroup
        value={sortMode}
        onValueChange={(mode: number) => startTransition(() => boardsSortMode.set(mode))}
      >
        <DropdownMenuLabel>{m.sidebarSort()}</DropdownMenuLabel>
        <DropdownMenuRadioItem value={NOTE_SORT_MODE.edited}>{m.sidebarSortEdited()}</DropdownMenuRadioItem>
        <DropdownMenuRadioItem value={NOTE_SORT_MODE.created}>{m.sidebarSortCreated()}</DropdownMenuRadioItem>
        <DropdownMenuSeparator />
        <DropdownMenuRadioItem value={NOTE_SORT_MODE.title} closeOnClick>
          {m.sidebarSortInitial()} (A–Z)
        </DropdownMenuRadioItem>
      </DropdownMenuRadioGroup>
    </>
  )
}
