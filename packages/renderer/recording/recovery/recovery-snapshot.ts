import type { RecoveryEntry } from './recovery-entry'

export type RecoveryAction = 'preview' | 'open' | 'restore' | 'export' | 'discard'

export interface RecoverySnapshot {
  /** The user waits for a scan. A background scan changes only the list. */
  readonly loading: boolean
  /** The key of the entry whose action is running. */
  readonly busy: string | null
  readonly busyAction: RecoveryAction | null
  /** The last scan or action failed. */
  readonly failed: boolean
  readonly error: { readonly action: RecoveryAction | 'scan'; readonly message: string | null } | null
  readonly preview: { readonly key: string; readonly url: string } | null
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
