import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import type { RecordingMarker } from '#shared/recording-domain/recording-manifest'
import type { LocalRecordingHandle } from './custody/handle'
import type { LocalRecordingSnapshot } from './custody/snapshot'
import { canMarkRecording } from './snapshot-rules'

const NO_MARKERS: readonly RecordingMarker[] = []

/** Inserts or replaces a text marker. Returns its id, or null when the recording takes no markers now. */
export function writeTextMarker(
  recording: LocalRecordingHandle,
  text: string,
  timestampSec: number,
  markerId: string = crypto.randomUUID(),
): string | null {
  if (!canMarkRecording(recording.getSnapshot())) return null
  recording.updateContent({ type: 'marker', marker: { markerId, kind: 'text', timestampSec, text } })
  return markerId
}

const selectCanMark = (snapshot?: LocalRecordingSnapshot) => snapshot !== undefined && canMarkRecording(snapshot)
const selectMarkers = (snapshot?: LocalRecordingSnapshot) => snapshot?.content.markers ?? NO_MARKERS

/** The time is read on demand, so that the running clock does not re-render the caller. */
export function useRecordingMarkerContext(recording: LocalRecordingHandle | null) {
  return {
    canAddMarker: useStoreSelector(recording, selectCanMark),
    markers: useStoreSelector(recording, selectMarkers),
    getActiveMs: () => recording?.getSnapshot().durationMs ?? 0,
  }
}
