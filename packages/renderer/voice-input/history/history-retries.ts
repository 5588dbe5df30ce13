import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'
import { voiceHistoryAudioGone, voiceHistoryRetryEmpty } from '#renderer/messages/voice-input-history'
import type { HistoryRetryResult } from '#shared/ipc/voice-input'
import { transcriptionFailureText } from '../transcription-failure-text'

const RECOVERED_MS = 2400

export interface EntryRetry {
  readonly isRetrying: boolean
  /** A retry has just produced its text. */
  readonly isRecovered: boolean
  /** Why the last attempt failed. */
  readonly feedback: (() => string) | null
  /** Counts failed attempts. */
  readonly shakeTick: number
}

const UNTRIED: EntryRetry = { isRetrying: false, isRecovered: false, feedback: null, shakeTick: 0 }

function describeRetry(result: HistoryRetryResult): (() => string) | null {
  switch (result.status) {
    case 'succeeded':
    case 'already_retrying':
      return null
    case 'empty':
      return voiceHistoryRetryEmpty
    case 'audio_unavailable':
      return voiceHistoryAudioGone
    case 'failed':
      return () => transcriptionFailureText(result.failure.reason)
  }
}

export interface HistoryRetries {
  readonly store: ExternalStore<ReadonlyMap<string, EntryRetry>>
  retry(entryId: string): Promise<void>
  dispose(): void
}

/** The retries of failed takes, as the history page shows them: any number of entries at a time. */
export function createHistoryRetries(retryEntry: (entryId: string) => Promise<HistoryRetryResult>): HistoryRetries {
  const store = createExternalStore<ReadonlyMap<string, EntryRetry>>(new Map())
  const recoveredTimers = new Map<string, ReturnType<typeof setTimeout>>()
  const get = (entryId: string) => store.get().get(entryId) ?? UNTRIED

  function change(entryId: string, next: Partial<EntryRetry>): void {
    store.set(new Map(store.get()).set(entryId, { ...get(entryId), ...next }))
  }

  function markRecovered(entryId: string): void {
    clearTimeout(recoveredTimers.get(entryId))
    change(entryId, { isRecovered: true })
    recoveredTimers.set(
      entryId,
      setTimeout(() => change(entryId, { isRecovered: false }), RECOVERED_MS),
    )
  }

  return {
    store,
    async retry(entryId) {
      change(entryId, { isRetrying: true, feedback: null })
      try {
        const result = await retryEntry(entryId)
        const feedback = describeRetry(result)
        if (feedback !== null) change(entryId, { feedback, shakeTick: get(entryId).shakeTick + 1 })
        if (result.status === 'succeeded') markRecovered(entryId)
      } catch {
        // The core could not be asked; the entry is as it was and can be tried again.
      } finally {
        change(entryId, { isRetrying: false })
      }
    },
    dispose() {
      for (const timer of recoveredTimers.values()) clearTimeout(timer)
    },
  }
}

export function readEntryRetry(retries: ReadonlyMap<string, EntryRetry>, entryId: string): EntryRetry {
  return retries.get(entryId) ?? UNTRIED
}
