import { useEffect, useRef } from 'react'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { marksEmpty } from '#renderer/messages/audio-workspace'
import { MarkerEditor } from './marker-editor'
import type { OnPreviewImage } from './marker-images'
import { MarkerItem } from './marker-item'
import type { MarkerStore } from './marker-store'
import { type MarkersState, markersWithDrafts } from './markers-state'

interface MarksPanelBodyProps {
  state: MarkersState
  store: MarkerStore
  writable: boolean
  onSelect(marker: NoteMarker): void
  onPreviewImage: OnPreviewImage
}

function focusRow(container: HTMLElement, markerId: string | null): void {
  const rows = [...container.querySelectorAll<HTMLElement>('[data-marker-id]')]
  const row = markerId === null ? rows[0] : rows.find(({ dataset }) => dataset.markerId === markerId)
  const target = row?.querySelector<HTMLElement>('textarea, button') ?? row ?? container
  target.focus({ preventScroll: true })
  if (target instanceof HTMLTextAreaElement) target.setSelectionRange(target.value.length, target.value.length)
  if (row && markerId !== null)
    container.scrollTop = Math.max(0, row.offsetTop - (container.clientHeight - row.offsetHeight) / 2)
}

export function MarksPanelBody({ state, store, writable, onSelect, onPreviewImage }: MarksPanelBodyProps) {
  const container = useRef<HTMLDivElement>(null)
  const markers = markersWithDrafts(state)
  const { focusId } = state.panel
  const draftOf = (id: string | null) => state.drafts.find(({ marker }) => marker.id === id)
  const hasDraft = draftOf(focusId) !== undefined
  const isEmpty = markers.length === 0

  const last = useRef<{ focusId: string | null; hasDraft: boolean }>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a deleted marker may have had the focus
  useEffect(() => {
    // Only another marker or a new draft takes the focus from where the user has put it.
    const isElsewhere =
      last.current?.focusId === focusId &&
      (last.current.hasDraft || !hasDraft) &&
      document.activeElement !== document.body
    last.current = { focusId, hasDraft }
    if (container.current !== null && !isElsewhere) focusRow(container.current, focusId)
  }, [focusId, hasDraft, markers.length])

  return (
    <div ref={container} tabIndex={-1} className="pane-capsule-body relative px-2 pt-0.5 pb-2.5 outline-none">
      {isEmpty ? (
        <p className="px-2.5 pt-3 pb-5 text-center text-muted-foreground">{marksEmpty()}</p>
      ) : (
        <ul className="flex flex-col gap-0.5">
          {markers.map((marker) => {
            const draft = draftOf(marker.id)
            // Who is writing finishes the marker, also when the note has just gone to the trash.
            return draft ? (
              <MarkerEditor key={marker.id} draft={draft} editing={store} />
            ) : (
              <MarkerItem
                key={marker.id}
                isFocused={marker.id === focusId}
                editing={writable ? store : undefined}
                {...{ marker, onSelect, onPreviewImage }}
              />
            )
          })}
        </ul>
      )}
    </div>
  )
}
