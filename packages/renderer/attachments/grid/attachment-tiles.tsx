import type { ReactNode } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { attachmentSelectNamed } from '#renderer/messages/attachments'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { PRESSABLE, SQUARE } from '../cards/attachment-card-view'
import { TileImage } from '../section/attachments-strip'
import { useLongPress } from './use-long-press'

interface SelectableAttachmentTileProps {
  id: string
  name: string
  isSelecting: boolean
  /** False also while a deletion runs. */
  isSelectable: boolean
  isSelected: boolean
  isPendingDelete: boolean
  onToggleSelection(): void
  onRequestSelect(): void
  children: ReactNode
}

export function SelectableAttachmentTile(props: SelectableAttachmentTileProps) {
  const { id, name, isSelecting, isSelectable, isSelected, isPendingDelete, children } = props
  const longPress = useLongPress(props.onRequestSelect, { disabled: isSelecting || !isSelectable })
  return (
    <div
      data-attachment-id={id}
      className={joinClassNames(
        'relative rounded-lg',
        isSelecting && '**:data-[slot=attachment-type-badge]:hidden',
        isSelected && 'outline-2 outline-offset-1 outline-primary',
        (isPendingDelete || (isSelecting && !isSelectable)) && 'opacity-50',
      )}
      {...longPress}
    >
      <div aria-hidden={isSelecting}>{children}</div>
      {isPendingDelete && <div className="absolute inset-0 rounded-lg bg-popover/30 backdrop-blur-[2px]" />}
      {isSelecting && (
        <button
          type="button"
          aria-label={attachmentSelectNamed({ name })}
          aria-pressed={isSelected}
          disabled={!isSelectable}
          className="absolute inset-0 rounded-lg outline-ring focus-visible:outline-2 focus-visible:-outline-offset-2"
          onClick={props.onToggleSelection}
        >
          <span
            className={joinClassNames(
              'absolute top-1.5 left-1.5 grid size-5 place-items-center rounded-full',
              isSelected ? 'bg-primary text-primary-foreground' : 'border border-input bg-card/90',
            )}
          >
            {isSelected && <ControlIconCheck className="size-3.5" />}
          </span>
        </button>
      )}
    </div>
  )
}

interface ImageAttachmentTileProps {
  url: string
  label: string
  interactive: boolean
  onOpen(element: HTMLElement): void
}

export function ImageAttachmentTile({ url, label, interactive, onOpen }: ImageAttachmentTileProps) {
  const className = joinClassNames(SQUARE, 'w-full items-center justify-center bg-muted text-subtle-foreground')
  const children = <TileImage url={url} />
  if (!interactive) return <div className={className}>{children}</div>
  return (
    <button
      type="button"
      aria-label={label}
      className={joinClassNames(className, PRESSABLE, 'cursor-zoom-in')}
      onClick={(event) => onOpen(event.currentTarget)}
    >
      {children}
    </button>
  )
}
