import { markerAnchor, markerSnapshot } from '#renderer/data/notes/model/markers'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { groupBy } from '#shared/state/group-by'

export type MarkerImage = NoteMarker['images'][number]

type MarkAmbiguous = (marker: NoteMarker, images: readonly MarkerImage[]) => void

export function previewIdOf(markerId: string, imageId: string): string {
  return `${markerId}/${imageId}`
}

/** Older clients stored only a URL, so these images have no identity but their position. */
const legacyImagesOf = ({ images }: NoteMarker) => images.filter(({ fileId }) => !fileId)
const legacySignature = (marker: NoteMarker) =>
  legacyImagesOf(marker)
    .map(({ url }) => url.replace(/[?#].*$/s, ''))
    .join('\n')

function adoptIds(local: NoteMarker, incoming: NoteMarker, markAmbiguous: MarkAmbiguous): NoteMarker {
  const localFiles = groupBy(local.images, ({ fileId }) => fileId)
  const incomingFiles = groupBy(incoming.images, ({ fileId }) => fileId)
  if (legacySignature(local) !== legacySignature(incoming)) markAmbiguous(local, legacyImagesOf(local))
  if (legacyImagesOf(incoming).length > 0) {
    markAmbiguous(
      local,
      local.images.filter(({ fileId }) => fileId && !incomingFiles.has(fileId)),
    )
  }
  const images = incoming.images.map((image) => {
    const matches = (image.fileId && localFiles.get(image.fileId)) || []
    const [match] = matches
    if (match && matches.length === 1 && incomingFiles.get(image.fileId)?.length === 1)
      return { ...image, id: match.id }
    markAmbiguous(local, matches)
    return image
  })
  return { ...incoming, id: local.id, images }
}

/**
 * Carries the local ids over to a list from the backend, which may have assigned others. Images that cannot be
 * matched with certainty are listed by their preview ids instead of being guessed.
 */
export function reconcileMarkers(local: readonly NoteMarker[], incoming: readonly NoteMarker[]) {
  const localById = new Map(local.map((marker) => [marker.id, marker]))
  const [localByContent, incomingByContent] = [groupBy(local, markerSnapshot), groupBy(incoming, markerSnapshot)]
  const [localByAnchor, incomingByAnchor] = [groupBy(local, markerAnchor), groupBy(incoming, markerAnchor)]
  // Matches by id come first, so that no other marker can take an id that is in use.
  const matched = new Set(incoming.flatMap(({ id }) => localById.get(id) ?? []))
  const ambiguous = new Set<string>()
  const markAmbiguous: MarkAmbiguous = ({ id }, images) => {
    for (const image of images) ambiguous.add(previewIdOf(id, image.id))
  }

  function findCandidate(marker: NoteMarker): NoteMarker | undefined {
    const twins = localByContent.get(markerSnapshot(marker))
    if (twins === undefined) {
      const sameMoment = localByAnchor.get(markerAnchor(marker))
      return sameMoment?.length === 1 && incomingByAnchor.get(markerAnchor(marker))?.length === 1
        ? sameMoment[0]
        : undefined
    }
    if (twins.length === 1 && incomingByContent.get(markerSnapshot(marker))?.length === 1) return twins[0]
    for (const twin of twins) markAmbiguous(twin, twin.images)
    return undefined
  }

  const markers = incoming.map((marker) => {
    const candidate = localById.has(marker.id) ? undefined : findCandidate(marker)
    if (candidate === undefined || matched.has(candidate)) return marker
    matched.add(candidate)
    return adoptIds(candidate, marker, markAmbiguous)
  })
  for (const marker of local) if (!matched.has(marker)) markAmbiguous(marker, legacyImagesOf(marker))
  return { markers, ambiguousIds: [...ambiguous] }
}
