import { normalizeCloudId } from '#shared/recording-domain/ids'
import type { PendingChanges } from '#shared/recording-domain/publication/content-difference'
import type { NoteObligationState, TrackedObservation } from './obligation-state'
import { derivePendingChanges, owesNothing } from './observation-rules'

export interface NoteLocks {
  readonly title: boolean
  /** Normalized. */
  readonly memoIds: ReadonlySet<string>
}

export type NoteCustodyState =
  | { readonly kind: 'none' | 'readback-error' }
  | { readonly kind: 'discovery-failed'; readonly retryable: boolean }
  | { readonly kind: 'pending-sync'; readonly recordingId: string; readonly blocked: boolean }

export interface NoteObligationView {
  /** False while it is not known whether a recording holds edits of the note. */
  readonly ready: boolean
  readonly observation: TrackedObservation | null
  readonly pendingChanges: PendingChanges | null
  readonly locks: NoteLocks
  readonly status: NoteCustodyState
}

export const EMPTY_OBLIGATION_VIEW: NoteObligationView = {
  ready: true,
  observation: null,
  pendingChanges: null,
  locks: { title: false, memoIds: new Set() },
  status: { kind: 'none' },
}

function deriveNoteLocks(
  { dirtyPulse, pendingContent, content }: TrackedObservation,
  changes: PendingChanges | null,
): NoteLocks {
  const memos = [...(changes?.memos ?? []).map(({ memo }) => memo), ...(pendingContent ? content.memos : [])]
  const ids = [...memos.map(({ memoId }) => memoId), ...Object.keys(dirtyPulse?.memoBaseRevisions ?? {})]
  return {
    title: changes?.title !== undefined || dirtyPulse?.titleBaseRevision !== undefined,
    memoIds: new Set(ids.map(normalizeCloudId)),
  }
}

export function projectNoteObligationView({ phase }: NoteObligationState): NoteObligationView {
  if (phase.kind === 'discovering') return { ...EMPTY_OBLIGATION_VIEW, ready: false }
  if (phase.kind === 'discovery-failed') return { ...EMPTY_OBLIGATION_VIEW, ready: false, status: phase }
  if (!('observation' in phase)) return EMPTY_OBLIGATION_VIEW

  const { observation } = phase
  const { recordingId, blocked } = observation
  const pendingChanges = derivePendingChanges(observation)
  const view = {
    ...EMPTY_OBLIGATION_VIEW,
    observation,
    pendingChanges,
    locks: deriveNoteLocks(observation, pendingChanges),
  }
  if (phase.kind === 'awaiting-readback') {
    return phase.status === 'deferred-error' ? { ...view, status: { kind: 'readback-error' } } : view
  }
  return owesNothing(observation) ? view : { ...view, status: { kind: 'pending-sync', recordingId, blocked } }
}
