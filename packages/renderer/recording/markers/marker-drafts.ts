import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { RecordingMarker } from '#shared/recording-domain/recording-manifest'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { writeTextMarker } from '../engine/recording-markers'
import { canMarkRecording } from '../engine/snapshot-rules'

const SAME_MOMENT_SEC = 0.5

export interface RecordingMarkerDraft {
  /** The id of its marker. */
  readonly id: string
  readonly timestampSec: number
  readonly text: string
  /** The text to restore on cancel. Null for a marker that this draft created. */
  readonly originalText: string | null
}

interface RecordingMarkerDraftState {
  readonly drafts: readonly RecordingMarkerDraft[]
  readonly focusRowId: string | null
  /** The moment at which the markers panel was opened. */
  readonly candidateTimestampSec: number | null
}

export type MarkerDraftController = ReturnType<typeof createMarkerDraftController>

export function findMarkerAt(markers: readonly RecordingMarker[], timestampSec: number): RecordingMarker | undefined {
  return markers.find((marker) => Math.abs(marker.timestampSec - timestampSec) < SAME_MOMENT_SEC)
}

export const isBlankText = ({ kind, text }: RecordingMarker) => kind === 'text' && !text?.trim()

/** Every change goes straight into the recording, so a marker exists from the moment its draft opens. */
function createMarkerDraftController(recording: LocalRecordingHandle) {
  const store = createExternalStore<RecordingMarkerDraftState>({
    drafts: [],
    focusRowId: null,
    candidateTimestampSec: null,
  })
  const update = (change: Partial<RecordingMarkerDraftState>) => store.set({ ...store.get(), ...change })
  const canAddMarker = () => canMarkRecording(recording.getSnapshot())
  const markers = () => recording.getSnapshot().content.markers
  const now = () => recording.getSnapshot().durationMs / 1000
  const find = (id: string | undefined) => store.get().drafts.find((draft) => draft.id === id)
  const write = ({ id, timestampSec }: RecordingMarkerDraft, text: string) =>
    writeTextMarker(recording, text, timestampSec, id)

  function open(draft: RecordingMarkerDraft): void {
    const { drafts } = store.get()
    update({ drafts: find(draft.id) ? drafts : [...drafts, draft], focusRowId: draft.id })
  }

  function drop(id: string): void {
    const { drafts, focusRowId } = store.get()
    update({ drafts: drafts.filter((draft) => draft.id !== id), focusRowId: focusRowId === id ? null : focusRowId })
  }

  function beginDraft(timestampSec = now()): string | null {
    if (!canAddMarker()) return null
    const blank = markers().find((marker) => marker.timestampSec === timestampSec && isBlankText(marker))
    const id = blank?.markerId ?? crypto.randomUUID()
    const draft = find(id) ?? { id, timestampSec, text: '', originalText: blank ? '' : null }
    write(draft, draft.text)
    open(draft)
    update({ candidateTimestampSec: null })
    return id
  }

  function beginEdit({ markerId: id, kind, timestampSec, text = '' }: RecordingMarker): void {
    if (kind === 'text' && canAddMarker()) open({ id, timestampSec, text, originalText: text })
  }

  function commitDraft(id: string): void {
    const draft = find(id)
    if (draft === undefined) return
    if (draft.text === draft.originalText || write(draft, draft.text.trim()) !== null) drop(id)
  }

  function deleteMarker(markerId: string): void {
    recording.updateContent({ type: 'delete-marker', markerId })
    drop(markerId)
  }

  return {
    getSnapshot: store.get,
    subscribe: store.subscribe,
    beginDraft,
    beginEdit,
    commitDraft,
    deleteMarker,
    focusMarker: (focusRowId: string | null) => update({ focusRowId }),
    captureMoment: () => canAddMarker() && update({ focusRowId: null, candidateTimestampSec: now() }),
    discardCandidate: () => update({ candidateTimestampSec: null }),

    /** Focuses the marker at this moment, or begins one. Returns null when there is none and none may be added. */
    openMoment(timestampSec: number): string | null {
      const marker = findMarkerAt(markers(), timestampSec)
      if (marker === undefined) return beginDraft(timestampSec)
      if (isBlankText(marker)) beginEdit(marker)
      update({ focusRowId: marker.markerId })
      return marker.markerId
    },

    updateDraft(id: string, text: string): void {
      const draft = find(id)
      if (draft) write(draft, text)
      update({ drafts: store.get().drafts.map((other) => (other === draft ? { ...draft, text } : other)) })
    },

    cancelDraft(id: string): void {
      const draft = find(id)
      if (draft === undefined) return
      if (draft.originalText === null) {
        deleteMarker(id)
        return
      }
      write(draft, draft.originalText)
      drop(id)
    },

    flushDrafts(): void {
      for (const { id } of store.get().drafts) commitDraft(id)
    },
  }
}

const controllers = new WeakMap<LocalRecordingHandle, MarkerDraftController>()

/** The drafts of a recording outlive the panels that show them. */
export function markerDraftsOf(recording: LocalRecordingHandle): MarkerDraftController {
  const controller = controllers.get(recording) ?? createMarkerDraftController(recording)
  controllers.set(recording, controller)
  return controller
}
