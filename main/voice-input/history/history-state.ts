import type { HistoryPersistenceState } from '#shared/ipc/voice-input'
import {
  type HistoryAudioAsset,
  isVoiceInputHistoryEntry,
  isWithinVoiceInputHistoryRetention,
  type VoiceInputHistoryEntry,
  type VoiceInputHistoryOutcome,
} from '#shared/voice-input-domain/history-entry'

const MAX_ENTRIES = 1000

export type HistoryFileOperation = 'read' | 'write'

export interface HistoryState {
  /** Newest first. */
  readonly entries: readonly VoiceInputHistoryEntry[]
  /** The file was read once, or there is none. */
  readonly loaded: boolean
  /** The ids that the file holds. */
  readonly persistedIds: ReadonlySet<string>
  /** Cleared before the file was read: its entries are dropped too. */
  readonly discardDiskEntries: boolean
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
  discardDiskEntries: false,
  removedDuringLoad: new Set(),
  revision: 0,
  dirtyRevision: null,
  persistence: { state: 'saved' },
  failureActive: false,
}

export type HistoryMutation =
  | { readonly kind: 'add'; readonly entry: VoiceInputHistoryEntry }
  | { readonly kind: 'updateOutcome'; readonly id: string; readonly outcome: VoiceInputHistoryOutcome }
  | { readonly kind: 'updateEntry'; readonly next: VoiceInputHistoryEntry }
  | { readonly kind: 'delete'; readonly id: string }
  | { readonly kind: 'clear' }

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
    case 'add': {
      const { entry } = mutation
      const kept = entries.filter(({ timestamp }) => isWithinVoiceInputHistoryRetention(timestamp, entry.timestamp))
      return { entries: [entry, ...kept].slice(0, MAX_ENTRIES) }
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
    case 'clear':
      return { entries: [], discardDiskEntries: !loaded }
  }
}

function replaceEntry(entries: readonly VoiceInputHistoryEntry[], next: VoiceInputHistoryEntry) {
  return { entries: entries.map((entry) => (entry.id === next.id ? next : entry)) }
}

/** Parses the file's entries. Throws when it is not a history; invalid entries are skipped. */
export function parseHistory(text: string, now: number): VoiceInputHistoryEntry[] {
  const value: unknown = JSON.parse(text)
  if (!Array.isArray(value)) throw new Error('Invalid history store')
  return value
    .filter(isVoiceInputHistoryEntry)
    .filter(({ timestamp }) => isWithinVoiceInputHistoryRetention(timestamp, now))
    .slice(0, MAX_ENTRIES)
}

/** Joins the file's entries with what happened while it was read. */
export function mergeLoadedEntries(state: HistoryState, fileEntries: VoiceInputHistoryEntry[]): HistoryState {
  const known = new Set([...state.entries.map(({ id }) => id), ...state.removedDuringLoad])
  const surviving = state.discardDiskEntries ? [] : fileEntries.filter(({ id }) => !known.has(id))
  const isRecovery = state.persistence.state === 'failed' && state.persistence.operation === 'read'
  return {
    ...state,
    ...(isRecovery && state.dirtyRevision === null && SAVED),
    entries: [...state.entries, ...surviving].slice(0, MAX_ENTRIES),
    loaded: true,
    persistedIds: new Set(fileEntries.map(({ id }) => id)),
    removedDuringLoad: new Set(),
    discardDiskEntries: false,
    revision: state.revision + (surviving.length > 0 || isRecovery ? 1 : 0),
  }
}

export function settleWrite(state: HistoryState, written: readonly VoiceInputHistoryEntry[], writtenRevision: number) {
  const isCurrent = state.dirtyRevision === writtenRevision
  const persistedIds = new Set(written.map(({ id }) => id))
  return { ...state, ...(isCurrent && SAVED), persistedIds, revision: state.revision + 1 }
}

export function notePersistenceFailure(state: HistoryState, operation: HistoryFileOperation): HistoryState {
  return { ...state, persistence: { state: 'failed', operation }, failureActive: true, revision: state.revision + 1 }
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
