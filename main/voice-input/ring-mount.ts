import { isDeepStrictEqual } from 'node:util'
import type { MainLogger } from '#main/lib/logger'
import { createSerialQueue } from '#shared/async/serial-queue'
import type { RingCommand, RingCommandResult } from '#shared/ring-domain/ring-command'
import { isRingDomainError } from '#shared/ring-domain/ring-errors'
import { DEFAULT_VOICE_INPUT_RING_SNAPSHOT, type RingFleetSnapshot } from '#shared/ring-domain/ring-snapshot'
import type { RingCaptureHostCallbacks } from './ring/capture/capture-context'
import type { RingRuntime, RingRuntimeOptions } from './ring/ring-runtime'
import type { VoiceInputOrchestrator } from './session/voice-input-orchestrator'

export interface RingMountOptions {
  readonly log: MainLogger
  /** The ring switch. */
  isEnabled(): boolean
  /** Loads the ring's code. */
  loadRuntime(): Promise<(options: Pick<RingRuntimeOptions, 'host' | 'initialRevision'>) => RingRuntime>
  publish(snapshot: RingFleetSnapshot): void
  simulateReturnKey(): Promise<void>
}

/** Gives the running voice session a ring runtime while the ring switch is on. There is never more than one. */
export interface RingMount {
  /** Null when voice input stops. It resolves when the runtime exists, or has ended. */
  setSession(session: VoiceInputOrchestrator | null): Promise<void>
  /** Follows the ring switch. */
  sync(): Promise<void>
  /** Replaces the runtime, since only a new Bluetooth worker learns of a permission that was granted meanwhile. */
  restart(options: { readonly probesPermission: boolean }): void
  executeCommand(command: RingCommand): Promise<RingCommandResult>
  getSnapshot(): RingFleetSnapshot
  /** Also true for a runtime that was unmounted and is finishing its flash. */
  isFlashing(): boolean
}

export function connectRingToSession(
  session: VoiceInputOrchestrator,
  simulateReturnKey: () => Promise<void>,
): RingCaptureHostCallbacks {
  return {
    onStartRequested: session.requestRingRecordingStart,
    onStopRequested: session.requestRingRecordingStop,
    onTakeDropped: session.endRingTake,
    onLongPressRequested: session.markRingLongPress,
    onFinishSignal: session.markRingFinishSignal,
    // The user sees that nothing happened, and can swipe again.
    onReturnRequested: () => void simulateReturnKey().catch(() => {}),
    onOtherRingPressed: (ringInUse) => session.dispatch({ type: 'OTHER_RING_PRESSED', atMs: Date.now(), ringInUse }),
    onAudioChunk: (base64, sessionId) => session.forwardAudioChunk(base64, 'ring', sessionId),
    onFailure: (code, message, sessionId) => session.handleRingCaptureFailure(sessionId, code, message),
  }
}

export function describeRingFailure(error: unknown): { errorCode: string | null } {
  return { errorCode: isRingDomainError(error) ? error.code : null }
}

export function createRingMount(options: RingMountOptions): RingMount {
  const { log } = options
  /** Mounts and teardowns run in turn, so an old worker has ended before a new one starts. */
  const enqueue = createSerialQueue()
  let session: VoiceInputOrchestrator | null = null
  let mounted: RingRuntime | null = null
  /** The newest runtime, mounted or ending. */
  let latest: RingRuntime | null = null
  let published = DEFAULT_VOICE_INPUT_RING_SNAPSHOT

  const warn = (message: string) => (error: unknown) => log.warn('voice-input', message, describeRingFailure(error))
  const isWanted = () => session !== null && options.isEnabled()
  const getEmptySnapshot = () => ({ ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT, revision: published.revision })
  const isPublishedEmpty = () => isDeepStrictEqual(published, getEmptySnapshot())

  function publish(snapshot: RingFleetSnapshot): void {
    published = snapshot
    options.publish(snapshot)
  }

  async function startRuntime(runtime: RingRuntime, probesPermission: boolean): Promise<void> {
    await runtime.start()
    if (runtime !== mounted) return
    const snapshot = runtime.getSnapshot()
    // A runtime without rings never changes, and the pages would keep what the one before it showed.
    if (!isDeepStrictEqual(snapshot, published)) publish(snapshot)
    const hasUsedRadio = snapshot.rings.some((ring) => ring.connectionState !== 'manually_disconnected')
    if (probesPermission && !hasUsedRadio) await runtime.probeBluetoothPermission()
  }

  async function mount(probesPermission: boolean): Promise<void> {
    if (mounted !== null || !isWanted()) return
    const createRuntime = await options.loadRuntime()
    if (session === null || !isWanted()) return
    const host = connectRingToSession(session, options.simulateReturnKey)
    // After a restart the pages still show the old runtime's snapshot, and only a higher revision replaces it.
    const runtime = createRuntime({ host, initialRevision: published.revision + (isPublishedEmpty() ? 0 : 1) })
    mounted = runtime
    latest = runtime
    runtime.subscribe(publish)
    session.attachRingAudioSource(runtime.source)
    startRuntime(runtime, probesPermission).catch(warn('Ring startup restore failed'))
    log.info('voice-input', 'Ring service attached')
  }

  function unmount(): void {
    const runtime = mounted
    if (runtime === null) return
    mounted = null
    session?.detachRingAudioSource()
    const destroyed = runtime.destroy().catch(warn('Ring cleanup failed'))
    void enqueue(() => destroyed.then(() => log.info('voice-input', 'Ring service detached')))
  }

  function sync(probesPermission = false): Promise<void> {
    if (!isWanted()) {
      const isShowingRings = mounted !== null || !isPublishedEmpty()
      unmount()
      if (isShowingRings) publish({ ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT, revision: published.revision + 1 })
    }
    return enqueue(() => mount(probesPermission))
  }

  return {
    setSession(next) {
      if (next === null) session?.detachRingAudioSource()
      session = next
      return sync()
    },
    sync,
    restart({ probesPermission }) {
      unmount()
      sync(probesPermission).catch(warn('Ring BLE worker restart failed'))
    },
    async executeCommand(command) {
      if (!options.isEnabled()) return { ok: false, code: 'RING_BLUETOOTH_UNSUPPORTED' }
      if (mounted === null && session !== null) await sync()
      return mounted?.executeRingCommand(command) ?? { ok: false, code: 'RING_DISCONNECTED' }
    },
    getSnapshot: () => mounted?.getSnapshot() ?? getEmptySnapshot(),
    isFlashing: () => latest?.isFlashing() ?? false,
  }
}
