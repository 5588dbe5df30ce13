import type { MemoValue, NoteDraft } from '#renderer/data/drafts/note-draft'
import type { ReadableStore } from '#renderer/foundation/browser/external-store'

export type MemoSaveState = 'idle' | 'dirty' | 'creating' | 'updating' | 'synced' | 'error'
export type MemoSaveStatus = 'idle' | 'saving' | 'saved' | 'error'

const STATUS_BY_STATE = {
  idle: 'idle',
  dirty: 'idle',
  creating: 'saving',
  updating: 'saving',
  synced: 'saved',
  error: 'error',
} as const

export function toMemoSaveStatus(state: MemoSaveState): MemoSaveStatus {
  return STATUS_BY_STATE[state]
}

/** A save starts after this much quiet. */
export const SAVE_DELAY_MS = 800

export interface MemoDraftRecovery {
  readonly draft: NoteDraft
  readonly durable: boolean
  readonly blocked: boolean
}

export interface MemoSaveSnapshot {
  readonly state: MemoSaveState
  readonly value: MemoValue
  /** Rises when the text was replaced from outside, so that an open editor loads it again. */
  readonly textVersion: number
  /** The backend has not confirmed that the memo exists. */
  readonly isNew: boolean
  /** The last save failed. Stays true while it is retried. */
  readonly hasFailed: boolean
  /** The user changed something on this page that leaving has to save first. */
  readonly holdsWork: boolean
  readonly recovery: MemoDraftRecovery | null
}

/** The life of one text between its editor and the place where it is kept. It outlives the editor. */
export interface MemoSaveController extends ReadableStore<MemoSaveSnapshot> {
  /** Resumes a stored draft. Returns the function that ends the controller's timers. */
  start(): () => void
  /** The editor has changed. `readContent` is called a moment later, so that not every key press is serialised. */
  edit(readContent: () => string): void
  change(value: Partial<MemoValue>): void
  /** Saves now. Resolves true when nothing is left to save. */
  flush(): Promise<boolean>
  /** The backend's value as the page last read it; null when the memo is not there. */
  acceptServerValue(value: MemoValue | null): void
  /** Runs `remove` after the save in flight and before any other, then discards the draft. */
  remove(remove: (mayExist: boolean) => Promise<void>): Promise<void>
  choose(value: MemoValue): void
  dismissAlternatives(): void
  retryPersist(): void
  discard(): void
}
