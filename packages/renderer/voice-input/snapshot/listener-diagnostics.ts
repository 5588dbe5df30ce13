import { useEffect } from 'react'
import { createExternalStore, type ReadableStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { VoiceInputDiagnostics } from '#shared/ipc/voice-input'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { isSameData } from './snapshot-equality'
import { useVoiceInputSnapshot, voiceInputSnapshots } from './voice-input-snapshots'

/** A requested report. It is valid while the snapshot from the time of the request is current. */
interface FetchedDiagnostics {
  readonly baseSnapshot: VoiceInputSnapshot | null
  readonly diagnostics: VoiceInputDiagnostics
}

interface Fetch extends FetchedDiagnostics {
  readonly number: number
}

type VoiceInputBridge = Pick<DesktopBridge['voiceInput'], 'getDiagnostics' | 'command'>

/** The key listener's health, requested from the core; between requests it comes from pushed snapshots. */
export function createListenerDiagnostics(
  snapshots: ReadableStore<VoiceInputSnapshot | null>,
  voiceInput: VoiceInputBridge | undefined,
) {
  const latest = createExternalStore<FetchedDiagnostics | null>(null)
  let fetchCount = 0
  let oldestWelcomeFetch = 0
  let running: Promise<Fetch | null> | null = null

  async function startFetch(): Promise<Fetch | null> {
    fetchCount += 1
    const [number, baseSnapshot] = [fetchCount, snapshots.getSnapshot()]
    const reply = await voiceInput?.getDiagnostics()
    return reply?.success ? { number, baseSnapshot, diagnostics: reply.data } : null
  }

  /** Concurrent callers share one request. */
  async function fetch(): Promise<Fetch | null> {
    running ??= startFetch()
    const current = running
    try {
      return await current
    } finally {
      if (running === current) running = null
    }
  }

  function apply(fetched: Fetch | null): void {
    if (fetched === null || fetched.number < oldestWelcomeFetch) return
    const { baseSnapshot, diagnostics } = fetched
    if (baseSnapshot === snapshots.getSnapshot() && !isSameData(latest.get(), { baseSnapshot, diagnostics })) {
      latest.set({ baseSnapshot, diagnostics })
    }
  }

  async function refreshDiagnostics(): Promise<void> {
    apply(await fetch())
  }

  /** Has the core start its key listener again, where that can help. */
  async function retryHotkeyListener(): Promise<void> {
    await voiceInput?.command({ type: 'retry_hotkey_listener' })
    // What was asked before describes the listener that is gone.
    oldestWelcomeFetch = fetchCount + 1
    running = null
    await refreshDiagnostics()
  }

  return { latest, fetch, apply, refreshDiagnostics, retryHotkeyListener }
}

const listener = createListenerDiagnostics(voiceInputSnapshots, getDesktopBridge()?.voiceInput)

export function useVoiceInputListenerDiagnostics() {
  const snapshot = useVoiceInputSnapshot()
  const fetched = useStore(listener.latest)

  // Before the first push only the core knows.
  useEffect(() => {
    if (voiceInputSnapshots.getSnapshot() !== null) return
    let isShown = true
    void listener.fetch().then((diagnostics) => {
      if (isShown) listener.apply(diagnostics)
    })
    return () => {
      isShown = false
    }
  }, [])

  const isCurrent = fetched !== null && fetched.baseSnapshot === voiceInputSnapshots.getSnapshot()
  const { nativeListenerStatus, secureInput, fnSystemSuppression, tapTier } = isCurrent
    ? fetched.diagnostics
    : snapshot.diagnostics
  return {
    runtimeFailure: (isCurrent ? fetched.diagnostics : snapshot).runtimeFailure,
    nativeListenerStatus,
    secureInput,
    fnSystemSuppression,
    tapTier,
    refreshDiagnostics: listener.refreshDiagnostics,
    retryHotkeyListener: listener.retryHotkeyListener,
  }
}
