import type { RecoveryEntry } from './recovery-entry'

export type RecoveryAction = 'preview' | 'open' | 'restore' | 'export' | 'discard'

/** What the user can do something about. */
export type RecoveryObstacle = 'in-use' | 'storage-full'

export interface RecoveryError {
  readonly action: RecoveryAction | 'scan'
  readonly entryKey?: string
  /** What the backend's answer means, for a note that was not made. */
  readonly message: string | null
  readonly obstacle: RecoveryObstacle | null
}

export interface RecoverySnapshot {
  /** The user waits for a scan. A background scan changes only the list. */
  readonly loading: boolean
  /** The key of the entry whose action is running. */
  readonly busy: string | null
  readonly busyAction: RecoveryAction | null
  /** The last scan or action failed. */
  readonly failed: boolean
  readonly error: RecoveryError | null
  readonly preview: { readonly key: string; readonly url: string } | null
  /** The last scan knew whose recordings to look for. */
  readonly signedIn: boolean
  /** Newest first. */
  readonly recordings: readonly RecoveryEntry[]
  readonly unreadableCount: number
}

/** Before the first scan has an answer. */
export const UNSCANNED: RecoverySnapshot = {
  loading: true,
  busy: null,
  busyAction: null,
  failed: false,
  error: null,
  preview: null,
  signedIn: false,
  recordings: [],
  unreadableCount: 0,
}
