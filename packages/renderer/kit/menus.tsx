import { useState } from 'react'
import { ControlIconEdit, ControlIconMore, ControlIconRestart } from '#renderer/icons/control-icons'
import { InterfaceIconFolder, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import { Button } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from '#renderer/ui/context-menu'
import {
  DeferredDropdownMenu,
  DeferredDropdownMenuContent,
  DeferredDropdownMenuTrigger,
} from '#renderer/ui/deferred-dropdown-menu'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { Kbd } from '#renderer/ui/kbd'
import { Plate, Row } from './plate'

export function MenusPlate() {
  return (
    <Plate title="Menus" className="col-span-5">
      <Row label="Dropdown">
        <NoteMenu />
        <ChoicesMenu />
      </Row>
      <Row label="Deferred">
        <MenuWithConfirmation />
      </Row>
      <Row label="Context">
        <ContextMenu>
          <ContextMenuTrigger className="rounded-lg border border-dashed border-input px-4 py-3 text-xs text-muted-foreground">
            Right-click here
          </ContextMenuTrigger>
          <ContextMenuContent>
            <ContextMenuItem>Open in a new window</ContextMenuItem>
            <ContextMenuSeparator />
            <ContextMenuItem variant="destructive">
              <InterfaceIconTrash />
              Move to trash
            </ContextMenuItem>
          </ContextMenuContent>
        </ContextMenu>
      </Row>
    </Plate>
  )
}

function NoteMenu() {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" />}>Note menu</DropdownMenuTrigger>
      <DropdownMenuContent className="w-53">
        <DropdownMenuItem>
          <ControlIconRestart />
          Update with AI
        </DropdownMenuItem>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>
            <InterfaceIconFolder />
            Move to folder
          </DropdownMenuSubTrigger>
          <DropdownMenuSubContent className="w-47">
            <DropdownMenuItem>Tide mill exhibition</DropdownMenuItem>
            <DropdownMenuItem>Roof garden</DropdownMenuItem>
            <DropdownMenuItem>
              <span className="truncate">Reading group, spring and autumn</span>
            </DropdownMenuItem>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
        <DropdownMenuItem>
          <ControlIconEdit />
          Edit title
          <Kbd className="ms-auto">↵</Kbd>
        </DropdownMenuItem>
        <DropdownMenuItem disabled inset>
          Publish
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive">
          <InterfaceIconTrash />
          Move to trash
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function ChoicesMenu() {
  const [order, setOrder] = useState('edited')
  const [hasSummaries, setHasSummaries] = useState(true)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" />}>Choices</DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuGroup>
          <DropdownMenuLabel>Sortieren nach</DropdownMenuLabel>
          <DropdownMenuRadioGroup value={order} onValueChange={setOrder}>
            <DropdownMenuRadioItem value="edited">Zuletzt bearbeitet</DropdownMenuRadioItem>
            <DropdownMenuRadioItem value="created">Erstellungsdatum</DropdownMenuRadioItem>
          </DropdownMenuRadioGroup>
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuCheckboxItem checked={hasSummaries} onCheckedChange={setHasSummaries}>
          Zusammenfassungen anzeigen
        </DropdownMenuCheckboxItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function MenuWithConfirmation() {
  const [isConfirming, setIsConfirming] = useState(false)
  return (
    <>
      <DeferredDropdownMenu>
        <DeferredDropdownMenuTrigger
          render={(attributes) => (
            <Button variant="ghost" size="icon" aria-label="More actions" {...attributes}>
              <ControlIconMore />
            </Button>
          )}
        />
        <DeferredDropdownMenuContent>
          <DropdownMenuItem>Rename</DropdownMenuItem>
          <DropdownMenuItem variant="destructive" onClick={() => setIsConfirming(true)}>
            Delete memo
          </DropdownMenuItem>
        </DeferredDropdownMenuContent>
      </DeferredDropdownMenu>
      <ConfirmDialog
        open={isConfirming}
        title="Delete this memo?"
        description="“Both for the wall of the night room” and its recording go to the trash. You can bring them back from there."
        confirmLabel="Delete memo"
        onOpenChange={setIsConfirming}
        onConfirm={() => setIsConfirming(false)}
      />
    </>
  )
}
