import { readFile, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { replaceFile } from '#main/lib/json-file'
import type { DesktopReporter } from '#main/lib/reporter'
import type { HistoryPersistenceState, VoiceInputHistorySnapshot } from '#shared/ipc/voice-input'
import {
  isWithinVoiceInputHistoryRetention,
  type NewVoiceInputHistoryEntry,
  type VoiceInputHistoryEntry,
} from '#shared/voice-input-domain/history-entry'
import type { VoiceHistoryStore } from '../ports/history-services'
import type { FailedAudioFolder } from './failed-audio-store'
import {
  applyHistoryMutation,
  audioAssetIdsOf,
  collectRemovedAudioAssets,
  type HistoryFileOperation,
  type HistoryMutation,
  type HistoryState,
  INITIAL_HISTORY_STATE,
  mergeLoadedEntries,
  notePersistenceFailure,
  parseHistory,
  settleWrite,
} from './history-state'

const WRITE_DEBOUNCE_MS = 250

export interface HistoryStoreOptions {
  readonly userDataFolder: string
  /** Holds the audio of failed takes, for as long as an entry refers to it. */
  readonly failedAudio: Pick<FailedAudioFolder, 'deleteAssets' | 'clearAll' | 'pruneOrphans'>
  readonly reportWarning: DesktopReporter['reportDesktopWarning']
  readonly now?: () => number
}

export interface HistoryStore extends VoiceHistoryStore {
  /** What the history page shows, without expired entries. */
  historyGetSnapshot(): Promise<VoiceInputHistorySnapshot>
  historyClear(): Promise<void>
  /** Writes pending changes and returns the resulting state. */
  historyFlush(): Promise<HistoryPersistenceState>
}

/** The history of dictations and questions: answered from memory, written to its file a moment after each change. */
export function createHistoryStore(options: HistoryStoreOptions): HistoryStore {
  const { failedAudio, now = Date.now } = options
  const file = path.join(options.userDataFolder, 'transcription-history.json')
  const damagedFile = `${file}.damaged`
  const listeners = new Set<(revision: number, failedOperation?: HistoryFileOperation) => void>()
  let state = INITIAL_HISTORY_STATE
  let loading: Promise<void> | null = null
  let writes: Promise<void> = Promise.resolve()
  let writeTimer: NodeJS.Timeout | undefined
  let isWritePending = false

  function publish(next: HistoryState, failedOperation?: HistoryFileOperation): void {
    const hasChanged = next.revision !== state.revision
    state = next
    if (!hasChanged) return
    for (const listener of [...listeners]) {
      if (failedOperation) listener(next.revision, failedOperation)
      else listener(next.revision)
    }
  }

  function fail(operation: HistoryFileOperation): void {
    const isFirst = !state.failureActive
    if (isFirst) {
      const key = ['history-persistence']
      options.reportWarning('Voice input history persistence failed', { kind: 'voice-input', key })
    }
    publish(notePersistenceFailure(state, operation), isFirst ? operation : undefined)
  }

  async function readEntries(): Promise<VoiceInputHistoryEntry[]> {
    let text: string
    try {
      text = await readFile(file, 'utf8')
    } catch (error) {
      // After a clear it does not matter what an unreadable file holds: it is replaced, so that clearing deletes.
      if ((error as NodeJS.ErrnoException).code === 'ENOENT' || state.discardDiskEntries) return []
      throw error
    }
    try {
      return parseHistory(text, now())
    } catch {
      // Reading it again would not help, and nothing could be saved any more.
      if (!state.discardDiskEntries) await setDamagedFileAside()
      return []
    }
  }

  async function setDamagedFileAside(): Promise<void> {
    await rename(file, damagedFile)
    options.reportWarning('Voice input history was damaged', { kind: 'voice-input', key: ['history-damaged'] })
  }

  async function readFileOnce(): Promise<void> {
    try {
      const entries = await readEntries()
      publish(mergeLoadedEntries(state, entries))
      void failedAudio.pruneOrphans(audioAssetIdsOf(state.entries))
    } catch {
      fail('read')
    }
  }

  function load({ retry = false } = {}): Promise<void> {
    if (loading) return loading
    if (state.loaded || (!retry && state.persistence.state === 'failed')) return Promise.resolve()
    loading = readFileOnce().finally(() => {
      loading = null
    })
    return loading
  }

  /** With unsaved changes this returns from memory at once; the later merge notifies readers. */
  async function readable(): Promise<HistoryState> {
    const loaded = load()
    if (state.dirtyRevision === null) await loaded
    return state
  }

  async function write({ entries, dirtyRevision }: HistoryState): Promise<void> {
    try {
      await replaceFile(file, JSON.stringify(entries, null, 2))
      publish(settleWrite(state, entries, dirtyRevision ?? state.revision))
    } catch {
      // The next change or flush tries again.
      if (state.dirtyRevision === dirtyRevision) isWritePending = true
      fail('write')
    }
  }

  async function flushPendingWrites(): Promise<void> {
    if (!isWritePending) return
    await load({ retry: true })
    // A file that could not be read is never replaced by the part of the history that is in memory.
    if (!state.loaded || !isWritePending) return
    isWritePending = false
    const written = state
    writes = writes.then(() => write(written))
    await writes
  }

  function mutate(mutation: HistoryMutation): void {
    const previous = state
    const next = applyHistoryMutation(previous, mutation)
    if (next === previous) return
    publish(next)
    if (mutation.kind === 'clear') void failedAudio.clearAll()
    else {
      const removed = collectRemovedAudioAssets(previous, next)
      if (removed.length > 0) void failedAudio.deleteAssets(removed)
    }
    isWritePending = true
    clearTimeout(writeTimer)
    writeTimer = setTimeout(flushPendingWrites, WRITE_DEBOUNCE_MS)
  }

  const findEntry = (id: string) => state.entries.find((entry) => entry.id === id)

  /** Whatever the update says, an entry keeps its id and its time. */
  function historyUpdateEntry(
    id: string,
    update: (entry: VoiceInputHistoryEntry) => NewVoiceInputHistoryEntry | undefined,
  ): VoiceInputHistoryEntry | null {
    const current = findEntry(id)
    const updated = current && update(current)
    if (!updated) return null
    const next = { ...updated, id, timestamp: current.timestamp }
    mutate({ kind: 'updateEntry', next })
    return next
  }

  return {
    async historyGetEntry(id) {
      await readable()
      return findEntry(id) ?? null
    },
    async historyGetSnapshot() {
      const { entries, persistedIds, revision, persistence } = await readable()
      const nowMs = now()
      const shown = entries.filter(({ timestamp }) => isWithinVoiceInputHistoryRetention(timestamp, nowMs))
      return {
        entries: shown.map((entry) => ({ ...entry, persisted: persistedIds.has(entry.id) })),
        revision,
        persistence,
      }
    },
    getHistoryRevision: () => state.revision,
    subscribeHistoryRevision(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },

    historyAdd(entry) {
      void load()
      const timestamp = now()
      const added = { ...entry, id: `${timestamp}-${Math.random().toString(36).slice(2, 8)}`, timestamp }
      mutate({ kind: 'add', entry: added })
      return added
    },
    historyUpdateEntry,
    historyReplaceEntry: (id, entry) => historyUpdateEntry(id, () => entry),
    historyUpdateOutcome: (id, outcome) => mutate({ kind: 'updateOutcome', id, outcome }),
    historyDelete(id) {
      mutate({ kind: 'delete', id })
      return load()
    },
    async historyClear() {
      mutate({ kind: 'clear' })
      await load()
      // It holds the user's words, too.
      await rm(damagedFile, { force: true })
    },

    async historyFlush() {
      clearTimeout(writeTimer)
      const { persistence } = state
      const hasFailedToRead = persistence.state === 'failed' && persistence.operation === 'read'
      if (hasFailedToRead && !isWritePending) await load({ retry: true })
      await flushPendingWrites()
      await writes
      return state.persistence
    },
  }
}
