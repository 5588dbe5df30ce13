import type {
  DesktopDiagnosticsSlice,
  DesktopHostSummary,
  DesktopSubprocesses,
  PowerLifecycle,
  VaultLockSummary,
} from '#shared/diagnostic-feedback/desktop-slice'
import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'
import type { RecentFaultEntry } from '#shared/diagnostic-feedback/recent-fault-ring'

const DEFAULT_SUBPROCESSES: DesktopSubprocesses = {
  audioteeActive: false,
  voiceInputState: 'stopped',
  hotkeyListenerState: 'inactive',
  ringServiceState: 'disabled',
}

const UNKNOWN_HOST: DesktopHostSummary = {
  suspendEpoch: 0,
  recentPowerTransitions: [],
  activeWindowCount: 0,
  subprocesses: DEFAULT_SUBPROCESSES,
}

export interface DiagnosticsSources {
  getRedactionHints(): RedactionHints
  readLog(hints: RedactionHints | undefined): Promise<string | null>
  getPowerLifecycle(): PowerLifecycle
  getActiveWindowCount(): number
  getSubprocesses(): DesktopSubprocesses
  /** Null while the vault is not mounted. */
  getVaultLocks(): VaultLockSummary | null
  getRecentFaults(): readonly RecentFaultEntry[]
  isSentryActive(): boolean
}

async function readOr<Value>(fallback: Value, read: () => Value | Promise<Value>): Promise<Value> {
  try {
    return await read()
  } catch {
    // A report with a gap still helps.
    return fallback
  }
}

/** Reads the core's part of a problem report. A source that fails leaves its own gap and nothing else. */
export async function collectDesktopDiagnostics(sources: DiagnosticsSources): Promise<DesktopDiagnosticsSlice> {
  const redactionHints = await readOr(null, sources.getRedactionHints)
  return {
    desktopMainLog: await readOr(null, () => sources.readLog(redactionHints ?? undefined)),
    desktopHost: await readOr(UNKNOWN_HOST, () => ({
      ...sources.getPowerLifecycle(),
      activeWindowCount: sources.getActiveWindowCount(),
      subprocesses: sources.getSubprocesses(),
    })),
    vaultLocks: await readOr(null, sources.getVaultLocks),
    recentMainFaults: await readOr([], sources.getRecentFaults),
    redactionHints,
    sentryActive: await readOr(false, sources.isSentryActive),
  }
}
