import { type ReactNode, useEffect, useRef } from 'react'
import type { FolderReference, NoteReference } from '#renderer/data/agent/agent-chat-request'
import { FolderIcon } from '#renderer/data/folders/folder-icon'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { InterfaceIconNote } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat-composer'
import { untitledNote } from '#renderer/messages/workspace'
import { joinClassNames } from '#renderer/ui/join-class-names'
import './context-chips.css'

/** One row of chips. When it overflows, the mouse wheel scrolls it sideways. */
export function ChipStrip({ children }: { children: ReactNode }) {
  const strip = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const element = strip.current
    function onWheel(event: WheelEvent): void {
      if (
        element === null ||
        element.scrollWidth <= element.clientWidth ||
        Math.abs(event.deltaY) <= Math.abs(event.deltaX)
      )
        return
      event.preventDefault()
      element.scrollLeft += event.deltaY
    }
    element?.addEventListener('wheel', onWheel, { passive: false })
    return () => element?.removeEventListener('wheel', onWheel)
  }, [])
  return (
    <div
      ref={strip}
      data-image-preview-source=""
      className="chip-strip flex max-w-full gap-2 overflow-x-auto empty:hidden"
    >
      {children}
    </div>
  )
}

export interface ChipActions {
  readonly onOpen?: (opener: HTMLElement) => void
  readonly onRemove?: () => void
}

interface ContextChipProps extends ChipActions {
  readonly icon: ReactNode
  readonly label: string
  readonly detail?: string
  readonly error?: string
  readonly slot?: string
}

/** Something that goes with a question: a note, a folder, a file, a todo, a skill. */
export function ContextChip({ icon, label, detail, error, slot = 'context-chip', onOpen, onRemove }: ContextChipProps) {
  const content = (
    <>
      <span
        aria-hidden="true"
        className="grid size-4.5 shrink-0 place-items-center overflow-hidden rounded-xs text-muted-foreground *:size-4.5 *:object-cover"
      >
        {icon}
      </span>
      <span className="truncate">{label}</span>
      {detail && (
        <span
          className={joinClassNames(
            'max-w-40 shrink-0 truncate tabular-nums',
            error ? 'text-destructive' : 'text-subtle-foreground',
          )}
        >
          {detail}
        </span>
      )}
    </>
  )
  const body = 'flex h-full min-w-0 items-center gap-1.5 rounded-[inherit] px-2'
  const focusRing = 'outline-ring -outline-offset-2 focus-visible:outline-2'
  return (
    <span
      data-slot={slot}
      title={error ?? label}
      className={joinClassNames(
        'flex h-7 max-w-72 shrink-0 items-center rounded-md border bg-card text-xs',
        error ? 'border-destructive' : 'border-border',
      )}
    >
      {onOpen === undefined ? (
        <span className={body}>{content}</span>
      ) : (
        <button
          type="button"
          className={joinClassNames(body, focusRing, 'hover:bg-muted')}
          onClick={(event) => onOpen(event.currentTarget)}
        >
          {content}
        </button>
      )}
      {onRemove && (
        <button
          type="button"
          aria-label={m.composerRemove({ name: label })}
          className={joinClassNames(
            '-ms-2 grid size-6 shrink-0 place-items-center rounded-md text-muted-foreground hover:text-foreground',
            focusRing,
          )}
          onClick={onRemove}
        >
          <ControlIconClose className="size-3.5" />
        </button>
      )}
    </span>
  )
}

export function NoteChip({ note, ...actions }: ChipActions & { note: NoteReference }) {
  return <ContextChip icon={<InterfaceIconNote />} label={note.title || untitledNote()} {...actions} />
}

export function FolderChip({ folder, ...actions }: ChipActions & { folder: FolderReference }) {
  return (
    <ContextChip
      icon={<FolderIcon id={folder.id} className="size-3.75!" />}
      label={folder.name || m.composerFolder()}
      {...actions}
    />
  )
}
