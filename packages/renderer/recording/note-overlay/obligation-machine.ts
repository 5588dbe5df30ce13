import type { ComparableNote } from '#shared/recording-domain/publication/content-difference'
import { assertNever } from '#shared/state/assert-never'
import type { RecordingObservation } from '../engine/custody/live-observation'
import type { RecordingIdentity } from '../engine/recording-identity'
import {
  type NoteObligationState,
  type ObligationEffect,
  type ObligationEvent,
  type ObligationPhase,
  type ObligationTransition,
  observationOf,
  type ScopeMode,
  type TrackedObservation,
} from './obligation-state'
import {
  acceptsObservation,
  chooseObservationBaseline,
  isCarriedBy,
  mergeDirtyPulses,
  owesNothing,
} from './observation-rules'

type State = NoteObligationState
type EventOf<Type> = Extract<ObligationEvent, { type: Type }>
type PendingPulses = Extract<ObligationPhase, { kind: 'discovering' }>['pendingDirtyPulses']

const stay = (state: State, ...effects: ObligationEffect[]): ObligationTransition => ({ state, effects })
const enter = (state: State, phase: ObligationPhase, ...effects: ObligationEffect[]) =>
  stay({ ...state, phase }, ...effects)
const pulsesOf = ({ phase }: State) => (phase.kind === 'discovering' ? phase.pendingDirtyPulses : undefined)

function beginDiscovery(state: State, mode: ScopeMode, pendingDirtyPulses?: PendingPulses): ObligationTransition {
  if (mode === 'clear') return enter(state, { kind: 'clear' })
  const scan = { epoch: state.epoch, scanId: state.nextScanId }
  const next = { ...state, nextScanId: scan.scanId + 1 }
  const phase = { kind: 'discovering', scanId: scan.scanId, pendingDirtyPulses } as const
  if (mode === 'hydrate-index') return enter(next, phase, { type: 'hydrate-index', ...scan })
  return mode.kind === 'discover'
    ? enter(next, phase, { type: 'discover', ...scan, recordingIds: mode.recordingIds })
    : enter(next, phase, { type: 'flush-live-handle', ...scan, recordingId: mode.recordingId })
}

function requestReadback(state: State, observation: TrackedObservation): ObligationTransition {
  const { epoch, nextTicketId: ticketId } = state
  const phase = { kind: 'awaiting-readback', observation, ticketId, status: 'in-flight' } as const
  return enter({ ...state, nextTicketId: ticketId + 1 }, phase, { type: 'request-readback', epoch, ticketId })
}

/** The recording has nothing more to send. The overlay ends as soon as this window's note shows what it did. */
function settleObservation(state: State, observation: TrackedObservation, note: ComparableNote | null) {
  const { phase } = state
  if (isCarriedBy(note, observation))
    return enter(state, { kind: 'handed-off', verifiedRevision: observation.contentRevision })
  const isAsked =
    phase.kind === 'awaiting-readback' && phase.observation.contentRevision === observation.contentRevision
  return isAsked ? stay(state) : requestReadback(state, observation)
}

function observe(state: State, next: RecordingObservation, note: ComparableNote | null): ObligationTransition {
  if (!acceptsObservation(state, next)) return stay(state)
  if (next.abandoned) return enter(state, { kind: 'clear' })
  const previous = observationOf(state)
  const known = previous?.recordingId === next.recordingId ? previous.dirtyPulse : pulsesOf(state)?.[next.recordingId]
  const dirtyPulse =
    next.source === 'live-handle' ? undefined : mergeDirtyPulses(known, undefined, next.contentRevision)
  const observation = { ...next, ...chooseObservationBaseline(previous, next, note), dirtyPulse }
  const isDone = next.hasValidPublication && owesNothing({ ...next, dirtyPulse })
  return isDone ? settleObservation(state, observation, note) : enter(state, { kind: 'pending-sync', observation })
}

function followIndex(state: State, event: EventOf<'index-updated'>): ObligationTransition {
  const { overlayRecordingIds: recordingIds, confirmedRecordingId, indexVerifiedClear, remoteNote } = event
  const observation = observationOf(state)
  if (observation === null) {
    if (recordingIds.length > 0) return beginDiscovery(state, { kind: 'discover', recordingIds }, pulsesOf(state))
    return state.phase.kind === 'discovery-failed' && indexVerifiedClear ? enter(state, { kind: 'clear' }) : stay(state)
  }
  // A live recording tells of its changes itself.
  if (observation.source === 'live-handle') return stay(state)
  if (recordingIds.length > 0) {
    // The overlay stays on screen while the manifest is read again.
    const scan = { epoch: state.epoch, scanId: state.nextScanId }
    return stay({ ...state, nextScanId: scan.scanId + 1 }, { type: 'discover', ...scan, recordingIds })
  }
  // An edit that is not on disk yet is unknown to the index.
  const isClear = indexVerifiedClear && (!observation.dirtyPulse || event.authoritativeReconcile)
  if (!isClear && confirmedRecordingId !== observation.recordingId) return stay(state)
  // The last edits may have come and gone between two reads of the manifest, so only the backend can tell.
  const isAsked = state.phase.kind === 'awaiting-readback'
  if (observation.dirtyPulse && !isAsked) return requestReadback(state, { ...observation, dirtyPulse: undefined })
  return settleObservation(state, observation, remoteNote)
}

function followWriter(state: State, { recordingId, title, memoIds, baseRevision }: EventOf<'writer-dirty'>) {
  const memoBaseRevisions = Object.fromEntries(memoIds.map((id) => [id, baseRevision]))
  const pulse = { ...(title && { titleBaseRevision: baseRevision }), memoBaseRevisions }
  const observation = observationOf(state)
  if (observation?.recordingId === recordingId) {
    const dirtyPulse = mergeDirtyPulses(observation.dirtyPulse, pulse, observation.contentRevision)
    return dirtyPulse
      ? enter(state, { kind: 'pending-sync', observation: { ...observation, dirtyPulse } })
      : stay(state)
  }
  const pulses = { ...pulsesOf(state), [recordingId]: mergeDirtyPulses(pulsesOf(state)?.[recordingId], pulse) }
  return beginDiscovery(state, { kind: 'discover', recordingIds: Object.keys(pulses) }, pulses)
}

function followNote(state: State, { remoteNote, settledTicketId }: EventOf<'remote-note-updated'>) {
  const { phase } = state
  if (phase.kind !== 'awaiting-readback') return stay(state)
  // A note that was read after the recording's last write and still differs was edited since. That edit counts.
  if (settledTicketId !== phase.ticketId && !isCarriedBy(remoteNote, phase.observation)) return stay(state)
  return enter(state, { kind: 'handed-off', verifiedRevision: phase.observation.contentRevision })
}

function isStale({ epoch, phase }: State, event: ObligationEvent): boolean {
  if ('epoch' in event && event.epoch !== undefined && event.epoch !== epoch) return true
  if (!('scanId' in event) || event.scanId === undefined) return false
  if (phase.kind === 'discovering') return event.scanId !== phase.scanId
  return event.type !== 'observation-received' || !('observation' in phase)
}

/** Decides whether a local recording holds edits that an open note lacks, and when the note has caught up. */
export function noteObligationReducer(state: State, event: ObligationEvent): ObligationTransition {
  if (isStale(state, event)) return stay(state)
  const { phase } = state
  switch (event.type) {
    case 'account-changed':
      return beginDiscovery({ ...state, identity: event.identity, epoch: state.epoch + 1 }, event.nextScopeMode)
    case 'index-hydrated': {
      const { outcome } = event
      if (outcome.kind === 'transient-error') return enter(state, { kind: 'discovery-failed', retryable: true })
      return beginDiscovery(state, outcome.kind === 'overlay' ? { ...outcome, kind: 'discover' } : 'clear')
    }
    case 'index-updated':
      return followIndex(state, event)
    case 'observation-received':
      return observe(state, event.observation, event.remoteNote)
    case 'discovery-settled-clear':
      return enter(state, { kind: 'clear' })
    case 'discovery-failed':
      return enter(state, { kind: 'discovery-failed', retryable: event.retryable })
    case 'discovery-corrupt-released':
      return enter(state, { kind: 'clear' }, { type: 'clear-corrupt-overlay', recordingId: event.recordingId })
    case 'writer-dirty':
      return followWriter(state, event)
    case 'remote-note-updated':
      return followNote(state, event)
    case 'readback-failed':
      if (phase.kind !== 'awaiting-readback' || phase.ticketId !== event.ticketId) return stay(state)
      return enter(state, { ...phase, status: 'deferred-error' })
    case 'retry-discovery':
      return phase.kind === 'discovery-failed' ? beginDiscovery(state, event.mode) : stay(state)
    case 'retry-readback':
      if (phase.kind !== 'awaiting-readback' || phase.status !== 'deferred-error') return stay(state)
      return requestReadback(state, phase.observation)
    default:
      return assertNever(event)
  }
}

interface InitialFacts {
  readonly noteId: string
  readonly identity: RecordingIdentity | null
  /** Of the note's recording, when this page holds it. */
  readonly liveObservation: RecordingObservation | null
  readonly scopeMode: ScopeMode
}

export function createNoteObligationState({
  liveObservation: live,
  scopeMode,
  ...ids
}: InitialFacts): ObligationTransition {
  const state: State = { ...ids, epoch: 1, nextScanId: 1, nextTicketId: 1, phase: { kind: 'clear' } }
  if (live === null) return beginDiscovery(state, scopeMode)
  const isUnsaved = !live.abandoned && (live.pendingContent || live.durableContentRevision < live.contentRevision)
  const observed = observe(state, live, null)
  if (!isUnsaved) return observed
  const flush = { type: 'flush-live-handle', epoch: state.epoch, scanId: 0, recordingId: live.recordingId } as const
  return stay(observed.state, flush)
}
