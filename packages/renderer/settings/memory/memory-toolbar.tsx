import { useState } from 'react'
import { InterfaceIconMoreLarge, InterfaceIconPlus, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/memory'
import { Button, buttonClassNames } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { SettingsSearchField } from '../search-field'

interface MemoryToolbarProps {
  readonly value: string
  readonly clearing: boolean
  readonly onChange: (text: string) => void
  readonly onAdd: () => void
  readonly onClearAll: () => void
}

export function MemoryToolbar({ value, clearing, onChange, onAdd, onClearAll }: MemoryToolbarProps) {
  const [isConfirming, setConfirming] = useState(false)

  function confirm(): void {
    onClearAll()
    setConfirming(false)
  }
  return (
    <div className="flex items-center gap-1 py-3">
      <SettingsSearchField value={value} placeholder={m.memorySearch()} className="me-1" onChange={onChange} />
      <Button variant="ghost" size="icon-lg" aria-label={m.memoryAdd()} data-tip={m.memoryAdd()} onClick={onAdd}>
        <InterfaceIconPlus className="size-5" />
      </Button>
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label={m.memoryMore()}
          className={buttonClassNames({ variant: 'ghost', size: 'icon-lg' })}
        >
          <InterfaceIconMoreLarge className="size-5" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem variant="destructive" onClick={() => setConfirming(true)}>
            <InterfaceIconTrash />
            {m.memoryClear()}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <ConfirmDialog
        open={isConfirming}
        title={m.memoryClearTitle()}
        description={m.memoryClearDescription()}
        confirmLabel={m.memoryClear()}
        isPending={clearing}
        onOpenChange={setConfirming}
        onConfirm={confirm}
      />
    </div>
  )
}
