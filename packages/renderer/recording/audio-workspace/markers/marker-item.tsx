import { useState } from 'react'
import { formatPlaybackTime } from '#renderer/data/notes/formats'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { InterfaceIconMore, InterfaceIconPencil, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/audio-workspace'
import { Button } from '#renderer/ui/button'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { DeleteMarkerDialog } from '../../markers/delete-marker-dialog'
import { MarkerImages, type OnPreviewImage } from './marker-images'
import type { MarkerStore } from './marker-store'

interface MarkerItemProps {
  marker: NoteMarker
  isFocused: boolean
  editing: MarkerStore | undefined
  onSelect(marker: NoteMarker): void
  onPreviewImage: OnPreviewImage
}

export function MarkerItem({ marker, isFocused, editing, onSelect, onPreviewImage }: MarkerItemProps) {
  const [isAsking, setAsking] = useState(false)
  const isBlank = marker.text === '' && marker.images.length === 0
  const remove = () => void editing?.remove(marker.id)
  return (
    <li
      data-marker-id={marker.id}
      data-focused={isFocused || undefined}
      className="group/marker relative rounded-md hover:bg-foreground/5 data-focused:bg-foreground/5"
    >
      <button
        type="button"
        className="flex w-full items-baseline gap-1 rounded-md py-1.5 ps-2.5 pe-9 text-start outline-ring focus-visible:outline-2 focus-visible:-outline-offset-2"
        onClick={() => onSelect(marker)}
        onDoubleClick={() => editing?.edit(marker)}
      >
        <span className="w-13 shrink-0 text-xs text-subtle-foreground tabular-nums">
          {formatPlaybackTime(marker.timestampSec)}
        </span>
        <span className={marker.text ? 'whitespace-pre-wrap wrap-anywhere' : 'text-muted-foreground'}>
          {marker.text || m.markUntitled()}
        </span>
      </button>
      <div className="flex flex-wrap gap-1.5 ps-16.5 not-empty:pb-2">
        <MarkerImages marker={marker} className="h-10 w-14" onPreview={onPreviewImage} />
      </div>
      {editing && (
        <DropdownMenu>
          <DropdownMenuTrigger
            aria-label={m.markMenu()}
            aria-description={marker.text || formatPlaybackTime(marker.timestampSec)}
            render={<Button variant="ghost" size="icon-sm" />}
            className="absolute end-1.5 top-1 opacity-0 group-focus-within/marker:opacity-100 group-hover/marker:opacity-100 aria-expanded:opacity-100 pointer-coarse:opacity-100"
          >
            <InterfaceIconMore className="size-4.5" />
          </DropdownMenuTrigger>
          <DropdownMenuContent data-audio-workspace="" align="end">
            <DropdownMenuItem onClick={() => editing.edit(marker)}>
              <InterfaceIconPencil />
              {m.markEdit()}
            </DropdownMenuItem>
            <DropdownMenuItem variant="destructive" onClick={() => (isBlank ? remove() : setAsking(true))}>
              <InterfaceIconTrash />
              {m.markDelete()}
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      )}
      <DeleteMarkerDialog open={isAsking} onClose={() => setAsking(false)} onDelete={remove} />
    </li>
  )
}
