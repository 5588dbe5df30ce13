import type { HistoryPersistenceState } from '#shared/ipc/voice-input'
import {
  type HistoryAudioAsset,
  isVoiceInputHistoryEntry,
  isWithinVoiceInputHistoryRetention,
  type VoiceInputHistoryEntry,
  type VoiceInputHistoryOutcome,
} from '#shared/voice-input-domain/history-entry'

const MAX_ENTRIES_PER_OWNER = 1000

export type HistoryFileOperation = 'read' | 'write'

export interface HistoryState {
  /** What was said last comes first. */
  readonly entries: readonly VoiceInputHistoryEntry[]
  /** The file was read once, or there is none. */
  readonly loaded: boolean
  /** The ids that the file holds. */
  readonly persistedIds: ReadonlySet<string>
  /** Cleared before the file was read: this account's entries in it are dropped too. */
  readonly clearedBeforeLoad: { readonly owner: string | null } | null
  readonly removedDuringLoad: ReadonlySet<string>
  /** Grows with every change that a reader may see. */
  readonly revision: number
  /** The newest change that the file lacks. */
  readonly dirtyRevision: number | null
  readonly persistence: HistoryPersistenceState
  /** A failure was reported, and nothing has succeeded since. */
  readonly failureActive: boolean
}

export const INITIAL_HISTORY_STATE: HistoryState = {
  entries: [],
  loaded: false,
  persistedIds: new Set(),
  clearedBeforeLoad: null,
  removedDuringLoad: new Set(),
  revision: 0,
  dirtyRevision: null,
  persistence: { state: 'saved' },
  failureActive: false,
}

export type HistoryMutation =
  | { readonly kind: 'add'; readonly entry: VoiceInputHistoryEntry; readonly atMs: number }
  | { readonly kind: 'expire'; readonly atMs: number }
  | { readonly kind: 'updateOutcome'; readonly id: string; readonly outcome: VoiceInputHistoryOutcome }
  | { readonly kind: 'updateEntry'; readonly next: VoiceInputHistoryEntry }
  | { readonly kind: 'delete'; readonly id: string }
  | { readonly kind: 'clear'; readonly owner: string | null }
  /** Entries without an owner get this one. */
  | { readonly kind: 'adopt'; readonly owner: string }

/** The entry's owner may see, play, retry and clear it. */
export function isOwnEntry(entry: Pick<VoiceInputHistoryEntry, 'owner'>, owner: string | null): boolean {
  return entry.owner === undefined || entry.owner === owner
}

/** Keeps the newest entries of each account, so that one cannot push out another's. */
function limitEntries(entries: readonly VoiceInputHistoryEntry[]): readonly VoiceInputHistoryEntry[] {
  if (entries.length <= MAX_ENTRIES_PER_OWNER) return entries
  const counts = new Map<string | undefined, number>()
  return entries.filter(({ owner }) => {
    const count = (counts.get(owner) ?? 0) + 1
    counts.set(owner, count)
    return count <= MAX_ENTRIES_PER_OWNER
  })
}

/** An answer comes after the texts of what was said meanwhile. A later time than now is that of a wrong clock. */
function insertSpoken(entries: readonly VoiceInputHistoryEntry[], entry: VoiceInputHistoryEntry, atMs: number) {
  const place = entries.findIndex(({ timestamp }) => timestamp <= entry.timestamp || timestamp > atMs)
  return entries.toSpliced(place === -1 ? entries.length : place, 0, entry)
}

const SAVED = { persistence: { state: 'saved' }, dirtyRevision: null, failureActive: false } as const

/** The same state comes back when nothing changes. */
export function applyHistoryMutation(state: HistoryState, mutation: HistoryMutation): HistoryState {
  const change = changeOf(state, mutation)
  if (change === null) return state
  const revision = state.revision + 1
  const persistence = state.persistence.state === 'failed' ? state.persistence : ({ state: 'pending' } as const)
  return { ...state, ...change, revision, dirtyRevision: revision, persistence }
}

function changeOf(state: HistoryState, mutation: HistoryMutation): Partial<HistoryState> | null {
  const { entries, loaded } = state
  switch (mutation.kind) {
    case 'add':
      return { entries: limitEntries(insertSpoken(entries, mutation.entry, mutation.atMs)) }
    case 'expire': {
      const kept = entries.filter(({ timestamp }) => isWithinVoiceInputHistoryRetention(timestamp, mutation.atMs))
      return kept.length === entries.length ? null : { entries: kept }
    }
    case 'updateOutcome': {
      const { id, outcome } = mutation
      const current = entries.find((entry) => entry.id === id)
      return current && current.outcome !== outcome ? replaceEntry(entries, { ...current, outcome }) : null
    }
    case 'updateEntry':
      return entries.some(({ id }) => id === mutation.next.id) ? replaceEntry(entries, mutation.next) : null
    case 'delete': {
      const kept = entries.filter(({ id }) => id !== mutation.id)
      // Before the file was read the entry may be there, and must not come back from it.
      if (!loaded) return { entries: kept, removedDuringLoad: new Set([...state.removedDuringLoad, mutation.id]) }
      return kept.length === entries.length ? null : { entries: kept }
    }
    case 'clear': {
      const { owner } = mutation
      const kept = entries.filter((entry) => !isOwnEntry(entry, owner))
      return { entries: kept, clearedBeforeLoad: loaded ? null : { owner } }
    }
    case 'adopt': {
      const { owner } = mutation
      if (entries.every((entry) => entry.owner !== undefined)) return null
      return { entries: entries.map((entry) => (entry.owner === undefined ? { ...entry, owner } : entry)) }
    }
  }
}

function replaceEntry(entries: readonly VoiceInputHistoryEntry[], next: VoiceInputHistoryEntry) {
  return { entries: entries.map((entry) => (entry.id === next.id ? next : entry)) }
}

/** Parses the file's entries. Throws when it is not a history; invalid entries are skipped. */
export function parseHistory(text: string): readonly VoiceInputHistoryEntry[] {
  const value: unknown = JSON.parse(text)
  if (!Array.isArray(value)) throw new Error('Invalid history store')
  return limitEntries(value.filter(isVoiceInputHistoryEntry))
}

/** Joins the file's entries with what happened while it was read. */
export function mergeLoadedEntries(
  state: HistoryState,
  fileEntries: readonly VoiceInputHistoryEntry[],
  atMs: number,
): HistoryState {
  const known = new Set([...state.entries.map(({ id }) => id), ...state.removedDuringLoad])
  const { clearedBeforeLoad: cleared } = state
  const surviving = fileEntries.filter(
    (entry) => !known.has(entry.id) && !(cleared && isOwnEntry(entry, cleared.owner)),
  )
  const isRecovery = state.persistence.state === 'failed' && state.persistence.operation === 'read'
  return {
    ...state,
    ...(isRecovery && state.dirtyRevision === null && SAVED),
    entries: limitEntries(state.entries.reduceRight((all, entry) => insertSpoken(all, entry, atMs), surviving)),
    loaded: true,
    persistedIds: new Set(fileEntries.map(({ id }) => id)),
    removedDuringLoad: new Set(),
    clearedBeforeLoad: null,
    revision: state.revision + (surviving.length > 0 || isRecovery ? 1 : 0),
  }
}

export function settleWrite(state: HistoryState, written: readonly VoiceInputHistoryEntry[], writtenRevision: number) {
  const isCurrent = state.dirtyRevision === writtenRevision
  const persistedIds = new Set(written.map(({ id }) => id))
  return { ...state, ...(isCurrent && SAVED), persistedIds, revision: state.revision + 1 }
}

export function notePersistenceFailure(state: HistoryState, operation: HistoryFileOperation): HistoryState {
  const { persistence, revision } = state
  // A page that hears of a new revision reads the history again, and with it the file.
  const isKnown = persistence.state === 'failed' && persistence.operation === operation
  return {
    ...state,
    persistence: { state: 'failed', operation },
    failureActive: true,
    revision: isKnown ? revision : revision + 1,
  }
}

const assetsOf = (entries: readonly VoiceInputHistoryEntry[]) =>
  entries.flatMap(({ audioAsset }) => (audioAsset ? [audioAsset] : []))

export const audioAssetIdsOf = (entries: readonly VoiceInputHistoryEntry[]) =>
  new Set(assetsOf(entries).map(({ id }) => id))

/** The audio that no entry refers to any more. */
export function collectRemovedAudioAssets(previous: HistoryState, next: HistoryState): HistoryAudioAsset[] {
  const kept = audioAssetIdsOf(next.entries)
  return assetsOf(previous.entries).filter(({ id }) => !kept.has(id))
}
