import type { ComparableNote } from '#shared/recording-domain/publication/content-difference'
import type { RecordingObservation } from '../engine/custody/live-observation'
import type { RecordingIdentity } from '../engine/recording-identity'

/** Fields that another window has edited and not written to disk yet, each with the revision that it started from. */
export interface DirtyPulse {
  readonly titleBaseRevision?: number
  readonly memoBaseRevisions: Readonly<Record<string, number>>
}

export interface TrackedObservation extends RecordingObservation {
  readonly dirtyPulse?: DirtyPulse
}

export type ObligationPhase =
  | { readonly kind: 'clear' }
  | {
      readonly kind: 'discovering'
      readonly scanId: number
      /** By recording id. */
      readonly pendingDirtyPulses?: Readonly<Record<string, DirtyPulse | undefined>>
    }
  | { readonly kind: 'discovery-failed'; readonly retryable: boolean }
  | { readonly kind: 'pending-sync'; readonly observation: TrackedObservation }
  /** The recording is done, but this window's copy of the note is older. */
  | {
      readonly kind: 'awaiting-readback'
      readonly observation: TrackedObservation
      readonly ticketId: number
      readonly status: 'in-flight' | 'deferred-error'
    }
  | { readonly kind: 'handed-off'; readonly verifiedRevision: number }

export interface NoteObligationState {
  /** Normalized. */
  readonly noteId: string
  readonly identity: RecordingIdentity | null
  /** Raised by a change of account. Results of an older epoch are dropped. */
  readonly epoch: number
  readonly nextScanId: number
  readonly nextTicketId: number
  readonly phase: ObligationPhase
}

export type ScopeMode =
  | 'clear'
  | 'hydrate-index'
  | { readonly kind: 'discover'; readonly recordingIds: readonly string[] }
  | { readonly kind: 'flush-live'; readonly recordingId: string }

export interface Scan {
  readonly epoch: number
  readonly scanId: number
}

export type ObligationEffect =
  | ({ readonly type: 'hydrate-index' } & Scan)
  | ({ readonly type: 'discover'; readonly recordingIds: readonly string[] } & Scan)
  | ({ readonly type: 'flush-live-handle'; readonly recordingId: string } & Scan)
  | { readonly type: 'request-readback'; readonly epoch: number; readonly ticketId: number }
  | { readonly type: 'clear-corrupt-overlay'; readonly recordingId: string }

export type IndexOutcome =
  | { readonly kind: 'clear' | 'transient-error' }
  | { readonly kind: 'overlay'; readonly recordingIds: readonly string[] }

/** Null while the note has not been loaded. */
type WithNote = { readonly remoteNote: ComparableNote | null }

export type ObligationEvent =
  | { readonly type: 'account-changed'; readonly identity: RecordingIdentity | null; readonly nextScopeMode: ScopeMode }
  | ({ readonly type: 'index-hydrated'; readonly outcome: IndexOutcome } & Scan)
  | ({
      readonly type: 'index-updated'
      readonly epoch: number
      readonly overlayRecordingIds: readonly string[]
      readonly indexVerifiedClear: boolean
      readonly confirmedRecordingId?: string
      readonly authoritativeReconcile?: boolean
    } & WithNote)
  /** A live recording belongs to no scan. */
  | ({ readonly type: 'observation-received'; readonly observation: RecordingObservation } & Partial<Scan> & WithNote)
  | ({ readonly type: 'discovery-settled-clear' } & Scan)
  | ({ readonly type: 'discovery-failed'; readonly retryable: boolean } & Scan)
  | ({ readonly type: 'discovery-corrupt-released'; readonly recordingId: string } & Scan)
  | { readonly type: 'remote-note-updated'; readonly remoteNote: ComparableNote; readonly settledTicketId?: number }
  | { readonly type: 'readback-failed'; readonly epoch: number; readonly ticketId: number }
  | {
      readonly type: 'writer-dirty'
      readonly recordingId: string
      readonly title: boolean
      readonly memoIds: readonly string[]
      readonly baseRevision: number
    }
  | { readonly type: 'retry-discovery'; readonly mode: ScopeMode }
  | { readonly type: 'retry-readback' }

export interface ObligationTransition {
  readonly state: NoteObligationState
  readonly effects: readonly ObligationEffect[]
}

export function observationOf({ phase }: NoteObligationState): TrackedObservation | null {
  return 'observation' in phase ? phase.observation : null
}
