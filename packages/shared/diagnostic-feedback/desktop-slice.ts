import type { SuspendReason } from '../ipc/system'
import type { RedactionHints } from './identity-hints'
import type { RecentFaultEntry } from './recent-fault-ring'

export interface PowerTransition {
  readonly kind: 'suspended' | 'resumed'
  readonly suspendEpoch: number
  readonly reason: SuspendReason
  readonly atMs: number
  readonly atIso: string
}

export interface PowerLifecycle {
  /** Rises with every sleep and screen lock. */
  readonly suspendEpoch: number
  /** Oldest first. */
  readonly recentPowerTransitions: readonly PowerTransition[]
}

export interface DesktopSubprocesses {
  /** Whether system audio is being captured. */
  readonly audioteeActive: boolean
  readonly voiceInputState: string
  readonly hotkeyListenerState: string
  readonly ringServiceState: string
}

export interface DesktopHostSummary extends PowerLifecycle {
  readonly activeWindowCount: number
  readonly subprocesses: DesktopSubprocesses
}

export interface VaultLockSummary {
  readonly hasCapturingLock: boolean
  readonly writerCount: number
  readonly backupReaderCount: number
  readonly pendingDiscardCount: number
}

/** The core's part of a problem report. What could not be read is null. */
export interface DesktopDiagnosticsSlice {
  /** The newest lines, redacted. */
  readonly desktopMainLog: string | null
  readonly desktopHost: DesktopHostSummary | null
  readonly vaultLocks: VaultLockSummary | null
  /** Oldest first. */
  readonly recentMainFaults: readonly RecentFaultEntry[]
  /** What the page must keep out of its own part. */
  readonly redactionHints: RedactionHints | null
  /** Whether the core reports crashes. */
  readonly sentryActive?: boolean
}

export const EMPTY_DESKTOP_DIAGNOSTICS_SLICE: DesktopDiagnosticsSlice = {
  desktopMainLog: null,
  desktopHost: null,
  vaultLocks: null,
  recentMainFaults: [],
  redactionHints: null,
}
