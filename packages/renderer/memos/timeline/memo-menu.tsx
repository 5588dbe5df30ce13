import { ControlIconCopy } from '#renderer/icons/control-icons'
import { InterfaceIconMore, InterfaceIconSparkle, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/note-page'
import { buttonClassNames } from '#renderer/ui/button'
import {
  DeferredDropdownMenu,
  DeferredDropdownMenuContent,
  DeferredDropdownMenuTrigger,
} from '#renderer/ui/deferred-dropdown-menu'
import { DropdownMenuItem } from '#renderer/ui/dropdown-menu'
import { returnFocusTo } from '#renderer/ui/focus-return'

/** An action that is left out is not offered. */
interface MemoMenuProps {
  onCopy?(): void
  onComplete?(): void
  onDelete?(): void
  onOpenChange(open: boolean): void
  /** Where the focus goes when the menu closes, if not to its own button. */
  findFocusTarget?(): HTMLElement | null
}

const TRIGGER = buttonClassNames({
  variant: 'ghost',
  size: 'icon-sm',
  className:
    'opacity-0 group-focus-within/memo:opacity-100 group-hover/memo:opacity-100 aria-expanded:opacity-100 pointer-coarse:opacity-100',
})

export function MemoMenu({ onCopy, onComplete, onDelete, onOpenChange, findFocusTarget }: MemoMenuProps) {
  if (!onCopy && !onComplete && !onDelete) return null
  return (
    <DeferredDropdownMenu onOpenChange={onOpenChange}>
      <DeferredDropdownMenuTrigger aria-label={m.memoMenu()} className={TRIGGER}>
        <InterfaceIconMore className="size-4.5" />
      </DeferredDropdownMenuTrigger>
      <DeferredDropdownMenuContent
        finalFocus={findFocusTarget && returnFocusTo(findFocusTarget)}
        align="end"
        className="w-max"
      >
        {onCopy && (
          <DropdownMenuItem onClick={onCopy}>
            <ControlIconCopy />
            {m.memoCopy()}
          </DropdownMenuItem>
        )}
        {onComplete && (
          <DropdownMenuItem onClick={onComplete}>
            <InterfaceIconSparkle />
            {m.memoComplete()}
          </DropdownMenuItem>
        )}
        {onDelete && (
          <DropdownMenuItem variant="destructive" onClick={onDelete}>
            <InterfaceIconTrash />
            {m.memoDelete()}
          </DropdownMenuItem>
        )}
      </DeferredDropdownMenuContent>
    </DeferredDropdownMenu>
  )
}
