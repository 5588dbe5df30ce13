/*
 * Decides who may hold which lease on a recording, as a pure state machine. A caller passes the
 * current state and an action to stepVaultLocks and must keep the state of the returned step for
 * the next call, because nothing is stored or mutated here. An acquire is checked against a
 * conflict table and appends a lease; a release filters leases out. Both also report what changed,
 * so the caller can act on ended captures and released leases. The finder functions at the end
 * read a state without changing it.
 */
import { assertNever } from '../../state/assert-never'

/** In the order in which a holder's leases are released. */
export const LEASE_KINDS = ['capturing', 'writer', 'backup-reader', 'backup-exclusive'] as const

export type LeaseKind = (typeof LEASE_KINDS)[number]

export interface VaultLease {
  readonly kind: LeaseKind
  readonly leaseId: string
  readonly holderId: string
  readonly recordingId: string
}

/** All active leases, oldest first. There are only ever a handful. */
export interface LockTableState {
  readonly leases: readonly VaultLease[]
}

/**
 * The action type carries the lease kind, so an acquire needs no separate kind member.
 */
export type LockAction =
  | ({ readonly type: `acquire-${LeaseKind}` } & Omit<VaultLease, 'kind'>)
  | { readonly type: 'release-lease'; readonly leaseId: string }
  | { readonly type: 'release-holder'; readonly holderId: string }

/**
 * The busy reasons name the kind that is in the way, not the kind that was asked for.
 */
type LockRefusal =
  'invalid-request' | 'capturing-busy' | 'writer-busy' | 'backup-readers-busy' | 'backup-exclusive-busy'

export interface VaultLockEvent {
  readonly kind: 'capture-started' | 'capture-ended'
  readonly recordingId: string
  readonly holderId: string
}

/**
 * Releases leave granted false even when they succeed, so read changed to learn whether a release
 * did anything. A release that matches no lease has neither a change nor a reason.
 */
export interface LockStep {
  /** The same object as before if nothing changed. */
  readonly state: LockTableState
  readonly granted: boolean
  readonly changed: boolean
  readonly reason: LockRefusal | null
  readonly releasedLeases: readonly VaultLease[]
  readonly events: readonly VaultLockEvent[]
}

/**
 * The held lease comes first and the wanted one second. The kinds are already matched by the
 * table, so a rule compares only recordings and holders.
 */
type Blocks = (held: VaultLease, wanted: VaultLease) => boolean

/**
 * Makes capturing exclusive across the whole table, even for the same holder on another recording.
 */
const anywhere: Blocks = () => true
const sameRecording: Blocks = (held, wanted) => held.recordingId === wanted.recordingId
/**
 * Lets one holder combine writer and capturing on a recording, in either order, while a second
 * holder is kept out.
 */
const otherHolder: Blocks = (held, wanted) => sameRecording(held, wanted) && held.holderId !== wanted.holderId

/** For each wanted kind, the held kinds that block it. The first match gives the reason. */
const CONFLICTS: Record<LeaseKind, readonly (readonly [LeaseKind, Blocks])[]> = {
  capturing: [
    ['capturing', anywhere],
    ['writer', otherHolder],
    ['backup-exclusive', sameRecording],
  ],
  writer: [
    ['writer', sameRecording],
    ['capturing', otherHolder],
  ],
  'backup-reader': [
    ['capturing', sameRecording],
    ['backup-exclusive', sameRecording],
  ],
  'backup-exclusive': [
    ['capturing', sameRecording],
    ['backup-reader', sameRecording],
    ['backup-exclusive', sameRecording],
  ],
}

const BUSY_REASONS: Record<LeaseKind, LockRefusal> = {
  capturing: 'capturing-busy',
  writer: 'writer-busy',
  'backup-reader': 'backup-readers-busy',
  'backup-exclusive': 'backup-exclusive-busy',
}

export function emptyLockTableState(): LockTableState {
  return { leases: [] }
}

/**
 * Also serves as the base of successful steps, which spread it and override the members that
 * differ.
 */
function unchanged(state: LockTableState, reason: LockRefusal | null = null): LockStep {
  return { state, granted: false, changed: false, reason, releasedLeases: [], events: [] }
}

/**
 * Leases of other kinds yield no event, so callers can pass whatever was added or removed.
 */
function captureEvents(kind: VaultLockEvent['kind'], leases: readonly VaultLease[]): VaultLockEvent[] {
  const capturing = leases.filter((lease) => lease.kind === 'capturing')
  return capturing.map(({ recordingId, holderId }) => ({ kind, recordingId, holderId }))
}

/**
 * Validates the request, then tests the conflicts, and only then builds a new state, so a refusal
 * leaves nothing half done.
 */
function acquire(state: LockTableState, kind: LeaseKind, request: Omit<VaultLease, 'kind'>): LockStep {
  const { leaseId, holderId, recordingId } = request
  // Ids must be unique across all kinds and recordings, because release-lease finds a lease by its
  // id alone.
  if (!leaseId || !holderId || !recordingId || hasActiveLeaseId(state, leaseId)) {
    return unchanged(state, 'invalid-request')
  }
  const wanted = { kind, leaseId, holderId, recordingId }
  // The order of the rules picks the reason when several apply. With a backup reader and a capture
  // both on r, a wanted backup-exclusive gets capturing-busy, since that rule is listed first. The
  // rules are not symmetric: a held reader lets a capture start, but a held capture refuses a new
  // reader.
  for (const [heldKind, blocks] of CONFLICTS[kind]) {
    const isBlocked = state.leases.some((held) => held.kind === heldKind && blocks(held, wanted))
    if (isBlocked) return unchanged(state, BUSY_REASONS[heldKind])
  }
  const events = captureEvents('capture-started', [wanted])
  // Appending keeps the leases oldest first.
  return { ...unchanged({ leases: [...state.leases, wanted] }), granted: true, changed: true, events }
}

/**
 * Serves both release actions, which differ only in the predicate.
 */
function release(state: LockTableState, matches: (lease: VaultLease) => boolean): LockStep {
  // Walking the kinds on the outside groups the result by kind. Leases taken as backup-reader,
  // writer, capturing come out as capturing, writer, backup-reader; within one kind the oldest
  // stays first.
  const releasedLeases = LEASE_KINDS.flatMap((kind) =>
    state.leases.filter((held) => held.kind === kind && matches(held)),
  )
  if (releasedLeases.length === 0) return unchanged(state)
  const leases = state.leases.filter((lease) => !matches(lease))
  const events = captureEvents('capture-ended', releasedLeases)
  return { ...unchanged({ leases }), changed: true, releasedLeases, events }
}

export function stepVaultLocks(state: LockTableState, action: LockAction): LockStep {
  switch (action.type) {
    case 'acquire-capturing':
      return acquire(state, 'capturing', action)
    case 'acquire-writer':
      return acquire(state, 'writer', action)
    case 'acquire-backup-reader':
      return acquire(state, 'backup-reader', action)
    case 'acquire-backup-exclusive':
      return acquire(state, 'backup-exclusive', action)
    case 'release-lease':
      return release(state, (lease) => lease.leaseId === action.leaseId)
    case 'release-holder':
      return release(state, (lease) => lease.holderId === action.holderId)
    default:
      return assertNever(action)
  }
}

/** The leases of one kind, on one recording or on all. */
export function findLeases(state: LockTableState, kind: LeaseKind, recordingId?: string): VaultLease[] {
  // Without a recordingId each lease is compared with its own recording, which always matches.
  return state.leases.filter((lease) => lease.kind === kind && lease.recordingId === (recordingId ?? lease.recordingId))
}

/** At most one id. */
export function getActiveCapturingRecordingIds(state: LockTableState): Set<string> {
  return new Set(findLeases(state, 'capturing').map((lease) => lease.recordingId))
}

export function isRecordingCapturing(state: LockTableState, recordingId: string): boolean {
  return findLeases(state, 'capturing', recordingId).length > 0
}

export function getWriterHolder(state: LockTableState, recordingId: string): VaultLease | null {
  // The first match is enough, since a second writer on the same recording is refused.
  return findLeases(state, 'writer', recordingId)[0] ?? null
}

export function hasBackupReaders(state: LockTableState, recordingId: string): boolean {
  return findLeases(state, 'backup-reader', recordingId).length > 0
}

export function hasActiveLeaseId(state: LockTableState, leaseId: string): boolean {
  return state.leases.some((lease) => lease.leaseId === leaseId)
}
