import { markerAnchor } from '#renderer/data/notes/model/markers'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { type MemoAudioAccess, onTopOfOthers } from '../memo-audio-access'
import { readEditableAudio } from '../read-editable-audio'
import { markersWithDrafts } from './markers-state'
import { reconcileMarkers } from './reconcile-markers'

export interface MarkerChange {
  readonly id: string
  /** Gives what is to stand there instead. Null deletes the marker. */
  replace(stored: NoteMarker | undefined): NoteMarker | null
}

/** URLs are stored only for the images of older clients, which have no file id. */
function toStoredMarker({ id, timestampSec, text, imageIds, images }: NoteMarker) {
  return {
    id,
    timestampSec,
    text,
    imageIds,
    ...(images.length > imageIds.length && { file_urls: images.map(({ url }) => url) }),
  }
}

export function hasSameContent(one: NoteMarker, other: NoteMarker): boolean {
  const contentOf = (marker: NoteMarker) => JSON.stringify([markerAnchor(marker), marker.text, marker.imageIds])
  return contentOf(one) === contentOf(other)
}

/**
 * Applies one change to the list as the backend has it now, so that other devices' markers are kept. Resolves to the
 * stored list, with the ids of `known`.
 */
export async function publishMarker(
  memo: MemoAudioAccess,
  known: readonly NoteMarker[],
  { id, replace }: MarkerChange,
): Promise<NoteMarker[]> {
  const { marker, latest } = await onTopOfOthers(async () => {
    const audio = await readEditableAudio(memo)
    const before = reconcileMarkers(known, audio.markers).markers
    const own = before.find((other) => other.id === id)
    const marker = replace(own)
    // An earlier attempt may have been stored under another id.
    const others = marker && !own ? before.filter((other) => !hasSameContent(other, marker)) : before
    const after = marker
      ? markersWithDrafts({ markers: others, drafts: [{ marker }] })
      : others.filter((other) => other.id !== id)
    await memo.edit({ markers: JSON.stringify(after.map(toStoredMarker)) }, audio)
    // Still with a deleted marker, which is recognised by its id if the backend has kept it.
    return { marker, latest: marker ? after : before }
  })

  const { markers: stored } = await readEditableAudio(memo)
  const { markers } = reconcileMarkers(latest, stored)
  // Another device can have changed other markers since.
  const isStored = marker
    ? stored.some((other) => hasSameContent(other, marker))
    : markers.every((other) => other.id !== id)
  if (!isStored) throw new Error('Marker could not be confirmed')
  memo.cache({ markers: stored })
  return markers
}
