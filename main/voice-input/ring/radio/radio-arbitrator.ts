/*
 * Shares one Bluetooth radio among the rings and keeps track of what blocks it. Scans, connects
 * and probes go through one lock, and a scan is stopped on the port before its turn ends. A scan
 * failure that points to a blocker is noted and told to the participants, and while Bluetooth is
 * off a timer probes the radio until the answer changes. Probes, failures and outside callers
 * change the blocker only through `notifyRadioBlocker` and `clearRadioBlocker`, which keep the
 * notices and the timer in step with it.
 */
import { classifyRingRadioBlocker, type RingRadioBlocker } from '#shared/ring-domain/scan-failure'
import type { Off } from '#shared/state/disposables'
import type { RingTimerHandle } from '../ports'
import type { RingReporter } from '../telemetry/ring-reporter'
import type { RingDiscoveredDevice } from '../worker/ble-protocol'
import { createRadioLock, type RingRadioPriority, type RingScanAbortReason } from './radio-lock'
import {
  probeRadio,
  type RingRadioProbeOutcome,
  type RingScanWindowOptions,
  type Scanner,
  stopPortScan,
  waitScanWindow,
} from './scan-window'

export const RING_DEFAULT_SCAN_DURATION_MS = 5000
const RING_RADIO_RECOVERY_PROBE_INTERVAL_MS = 3000

export interface RingRadioParticipant {
  onRadioBlocked(blocker: RingRadioBlocker): void
  onRadioRecovered(): void
  onSystemSuspend(): void
  onSystemResume(): void
}

export interface RingRadioArbitratorOptions extends Scanner {
  readonly reporter: RingReporter
  readonly scanDurationMs?: number
  readonly radioRecoveryIntervalMs?: number
  /** Wraps each round of notices, so that the owner can publish one change for all rings. It must run it at once. */
  onBatchTransition?(batch: () => void): void
}

/** Owns the one radio: no scan or connect overlaps another, and everybody learns when Bluetooth goes and returns. */
export interface RingRadioArbitrator {
  isBusy(): boolean
  /**
   * The priority defaults to "foreground". The operation's signal follows the caller's signal and
   * `destroy`; `cancelActiveScan` does not touch it.
   */
  withRadioLock<Value>(
    options: { readonly priority?: RingRadioPriority; readonly signal?: AbortSignal },
    operation: (signal: AbortSignal) => Promise<Value>,
  ): Promise<Value>
  collectScan(options?: RingScanWindowOptions): Promise<RingDiscoveredDevice[]>
  /** Cancels everybody's scans, running or waiting, and resolves when they have let go of the radio. */
  cancelActiveScan(reason?: RingScanAbortReason): Promise<void>
  getRadioBlocker(): RingRadioBlocker | null
  /** Probes the radio without applying what it finds. */
  verifyRadioAvailable(): Promise<RingRadioBlocker | null>
  /** Finds out whether a blocker is behind the failure, and applies it. */
  probeRadioBlocker(failure: unknown): Promise<RingRadioBlocker | null>
  /**
   * Applies a blocker that the caller already knows of, without a probe.
   */
  notifyRadioBlocker(blocker: RingRadioBlocker): void
  clearRadioBlocker(): void
  /** Finds out whether a blocker that was noted still stands, applies it, and returns what stands now. */
  recheckRadioBlocker(): Promise<RingRadioBlocker | null>
  registerParticipant(participant: RingRadioParticipant): Off
  onSystemSuspend(): Promise<void>
  onSystemResume(): void
  destroy(): void
}

export function createRingRadioArbitrator(options: RingRadioArbitratorOptions): RingRadioArbitrator {
  const { clock, reporter, onBatchTransition: inBatch = (batch) => batch() } = options
  const { scanDurationMs = RING_DEFAULT_SCAN_DURATION_MS } = options
  const { radioRecoveryIntervalMs = RING_RADIO_RECOVERY_PROBE_INTERVAL_MS } = options
  const lock = createRadioLock()
  const participants = new Set<RingRadioParticipant>()
  let radioBlocker: RingRadioBlocker | null = null
  let recoveryTimer: RingTimerHandle | null = null
  // The probe that callers share while it is queued or running, otherwise null.
  let probeInFlight: Promise<RingRadioProbeOutcome> | null = null
  let isDestroyed = false

  /** The others rarely end by themselves. They are probed again when the user searches and when the computer wakes. */
  const awaitsPowerOn = () => !isDestroyed && radioBlocker === 'powered_off'

  function tellParticipants(tell: (participant: RingRadioParticipant) => void): void {
    // Goes through a copy, so a participant that registers or leaves during the round does not
    // change who is told.
    for (const participant of [...participants]) tell(participant)
  }

  function disarmRecovery(): void {
    recoveryTimer?.cancel()
    recoveryTimer = null
  }

  // Disarms first, so at most one timer is pending. For a blocker other than "powered_off", or
  // after `destroy`, it only disarms.
  function scheduleNextRecoveryProbe(): void {
    disarmRecovery()
    if (awaitsPowerOn()) recoveryTimer = clock.setTimeout(() => void recheckRadioBlocker(), radioRecoveryIntervalMs)
  }

  // Compares a fresh probe with the noted blocker. "available" clears it, the same blocker or an
  // unclear answer arms the next probe, and a different blocker replaces it with a new notice.
  async function recheckRadioBlocker(): Promise<RingRadioBlocker | null> {
    if (radioBlocker === null) return null
    disarmRecovery()
    const outcome = await probe()
    // The blocker may have been cleared, or the arbitrator destroyed, during the probe. Its
    // outcome is then out of date and must not be applied.
    if (isDestroyed || radioBlocker === null) return radioBlocker
    if (outcome === 'available') clearRadioBlocker()
    else if (outcome === 'inconclusive' || outcome === radioBlocker) scheduleNextRecoveryProbe()
    else notifyRadioBlocker(outcome)
    return radioBlocker
  }

  function notifyRadioBlocker(blocker: RingRadioBlocker): void {
    // Not awaited, because a failing scan calls this from its own error handling. It would wait
    // for itself, as it lets go of the radio only after that handling is done.
    void lock.abortRunningScan('cancelled')
    inBatch(() => {
      // Set before the notices, so a participant that asks for the blocker gets the new one.
      radioBlocker = blocker
      tellParticipants((participant) => participant.onRadioBlocked(blocker))
    })
    // A repeated "powered_off" leaves a pending timer alone, so frequent failures cannot keep
    // pushing the probe back: noted at 0 and again at 2000 ms, it is still probed at 3000 ms. For
    // other blockers the call disarms the timer.
    if (recoveryTimer === null || blocker !== 'powered_off') scheduleNextRecoveryProbe()
  }

  function clearRadioBlocker(): void {
    disarmRecovery()
    // Participants hear of a recovery only if a blocker was noted before.
    if (radioBlocker === null) return
    inBatch(() => {
      radioBlocker = null
      reporter.recordBreadcrumb({ event: 'radio_recovered' })
      tellParticipants((participant) => participant.onRadioRecovered())
    })
  }

  // Answers with an outcome and does not reject: a failure, also one from `destroy`, becomes
  // "inconclusive". It is not marked as a scan, so cancelling scans or a foreground request does
  // not abort it, though it does wait its turn.
  function probe(): Promise<RingRadioProbeOutcome> {
    probeInFlight ??= lock
      .run({ priority: 'normal', isScan: false }, (signal) =>
        probeRadio(options, signal).finally(() => stopPortScan(options)),
      )
      .catch(() => 'inconclusive' as const)
      .finally(() => {
        // Cleared when the probe settles, so the next call asks the radio again and does not get
        // an old answer.
        probeInFlight = null
      })
    return probeInFlight
  }

  // An unclear probe also gives null, so null means that no blocker was found, not that the radio
  // is proven to work.
  async function verifyRadioAvailable(): Promise<RingRadioBlocker | null> {
    const outcome = await probe()
    return outcome === 'available' || outcome === 'inconclusive' ? null : outcome
  }

  function collectScan(window: RingScanWindowOptions = {}): Promise<RingDiscoveredDevice[]> {
    const { priority = 'foreground', durationMs = scanDurationMs } = window
    // The window gets the lock's signal in place of the caller's. The lock passes the caller's
    // abort on, so this one signal covers cancellation, preemption and the caller.
    return lock.run({ priority, isScan: true, signal: window.signal }, async (signal) => {
      try {
        // The `await` matters: without it a rejection would skip the `catch`, and the scan would
        // be stopped as soon as it had begun.
        return await waitScanWindow(options, { ...window, durationMs, signal })
      } catch (error) {
        const blocker = classifyRingRadioBlocker(error)
        if (blocker !== null) notifyRadioBlocker(blocker)
        throw error
      } finally {
        // Awaited while the lock is still held, so the next operation does not start on a radio
        // that is still scanning.
        await stopPortScan(options)
      }
    })
  }

  // Both aborts are signalled in one go, before the running scan can release the radio, so no
  // waiting scan takes its place. The promise is that of the running scan.
  function cancelActiveScan(reason: RingScanAbortReason = 'cancelled'): Promise<void> {
    lock.abortWaitingScans(reason)
    return lock.abortRunningScan(reason)
  }

  return {
    isBusy: lock.isBusy,
    withRadioLock: ({ priority = 'foreground', signal }, operation) =>
      lock.run({ priority, isScan: false, signal }, operation),
    collectScan,
    cancelActiveScan,
    getRadioBlocker: () => radioBlocker,
    verifyRadioAvailable,
    async probeRadioBlocker(failure) {
      // A failure that already names the blocker saves the probe. Otherwise the radio is asked,
      // which may wait for the lock.
      const blocker = classifyRingRadioBlocker(failure) ?? (await verifyRadioAvailable())
      if (blocker !== null) notifyRadioBlocker(blocker)
      return blocker
    },
    notifyRadioBlocker,
    clearRadioBlocker,
    recheckRadioBlocker,
    registerParticipant(participant) {
      participants.add(participant)
      return () => participants.delete(participant)
    },
    async onSystemSuspend() {
      // Participants are told before the scans are cancelled, and `suspended` lets the callers of
      // those scans tell sleep from other causes.
      inBatch(() => tellParticipants((participant) => participant.onSystemSuspend()))
      await cancelActiveScan('suspended')
    },
    onSystemResume() {
      if (isDestroyed) return
      // While a blocker stands, participants are not told of the resume. If the probe finds the
      // radio available, they get `onRadioRecovered` instead.
      if (radioBlocker !== null) return void recheckRadioBlocker()
      inBatch(() => tellParticipants((participant) => participant.onSystemResume()))
    },
    destroy() {
      isDestroyed = true
      disarmRecovery()
      // Emptied before the lock aborts its work, so failures during the teardown notify nobody.
      participants.clear()
      lock.destroy()
    },
  }
}
