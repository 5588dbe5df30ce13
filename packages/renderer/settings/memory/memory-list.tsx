import { useRef, useState } from 'react'
import { InterfaceIconMoreLarge, InterfaceIconPencil, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { mediumDate } from '#renderer/messages/date-texts'
import * as m from '#renderer/messages/memory'
import { uiLoading } from '#renderer/messages/ui'
import { buttonClassNames } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { MENU_HEADING } from '#renderer/ui/popup-look'
import { Skeleton } from '#renderer/ui/skeleton'
import { useRowFocus } from '#renderer/ui/use-row-focus'
import type { AgentMemory } from '#shared/backend-api/memory'

const PLACEHOLDER_WIDTHS = ['w-4/5', 'w-3/5', 'w-2/3']

interface MemoryActions {
  readonly onEdit: (memory: AgentMemory) => void
  readonly onDelete: (memory: AgentMemory) => void
}

interface MemoryListProps extends MemoryActions {
  readonly memories: readonly AgentMemory[]
  readonly isLoading: boolean
  readonly isSearching: boolean
}

export function MemoryList({ memories, isLoading, isSearching, ...actions }: MemoryListProps) {
  const list = useRef<HTMLUListElement>(null)
  const rowFocus = useRowFocus(list)
  if (isLoading) {
    return (
      <div role="status">
        <span className="sr-only">{uiLoading()}</span>
        {PLACEHOLDER_WIDTHS.map((width, index) => (
          <div key={width} className="flex min-h-11 items-center">
            <Skeleton className={`h-3.5 ${width}`} style={{ animationDelay: `${index * 60}ms` }} />
          </div>
        ))}
      </div>
    )
  }
  if (memories.length === 0) {
    return (
      <div role="status" className="px-4 py-8 text-center text-xs text-muted-foreground">
        {isSearching ? (
          <p>{m.memoryNoMatch()}</p>
        ) : (
          <>
            <p className="text-row font-medium text-foreground">{m.memoryEmpty()}</p>
            <p className="mt-1">{m.memoryEmptyHint()}</p>
          </>
        )}
      </div>
    )
  }
  return (
    <ul ref={list} {...rowFocus} aria-label={m.memoryList()} className="divide-y divide-border">
      {memories.map((memory) => (
        <MemoryRow key={memory.id} memory={memory} {...actions} />
      ))}
    </ul>
  )
}

function MemoryRow({ memory, onEdit, onDelete }: MemoryActions & { readonly memory: AgentMemory }) {
  const contentId = `memory-${memory.id}`
  const createdAt = Date.parse(memory.createTime ?? '')
  const [isAsking, setAsking] = useState(false)

  function confirmDelete(): void {
    setAsking(false)
    onDelete(memory)
  }
  return (
    <li className="flex items-start gap-3 py-2.5">
      <p id={contentId} className="min-w-0 flex-1 py-0.5 text-row wrap-anywhere whitespace-pre-wrap">
        {memory.content}
      </p>
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label={m.memoryMore()}
          aria-describedby={contentId}
          className={buttonClassNames({ variant: 'ghost', size: 'icon-sm' })}
        >
          <InterfaceIconMoreLarge className="size-4" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onClick={() => onEdit(memory)}>
            <InterfaceIconPencil />
            {m.memoryEdit()}
          </DropdownMenuItem>
          <DropdownMenuItem variant="destructive" onClick={() => setAsking(true)}>
            <InterfaceIconTrash />
            {m.memoryDelete()}
          </DropdownMenuItem>
          {!Number.isNaN(createdAt) && (
            <>
              <DropdownMenuSeparator />
              <div className={MENU_HEADING}>{m.memoryCreated({ date: mediumDate(createdAt, getCurrentLocale()) })}</div>
            </>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <ConfirmDialog
        open={isAsking}
        title={m.memoryDeleteTitle()}
        description={m.memoryDeleteDescription()}
        confirmLabel={m.memoryDelete()}
        onOpenChange={setAsking}
        onConfirm={confirmDelete}
      />
    </li>
  )
}
