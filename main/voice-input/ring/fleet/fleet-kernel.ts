import type { RingCommandResult } from '#shared/ring-domain/ring-command'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingFleetSnapshot } from '#shared/ring-domain/ring-snapshot'
import { assertNever } from '#shared/state/assert-never'
import type { Off } from '#shared/state/disposables'
import { createEffectLoop } from '#shared/state/effect-loop'
import type { RingHostCredentials } from '../account/api-request'
import type { RingBindingOwnership } from '../account/binding-status'
import type { RingDeviceGateway } from '../account/device-gateway'
import type { RingDeviceStore } from '../account/device-store'
import type { RingCaptureHostCallbacks } from '../capture/capture-context'
import type { RingCaptureSink, RingPrimarySwitchReason } from '../capture/capture-engine'
import type { RingFirmwareService } from '../firmware/firmware-service'
import { type RingPowerSaveGuard, shouldPreventSleepForRings } from '../firmware/power-save-guard'
import { type RingLinkTiming, resolveLinkTimingConfig } from '../link/link-timing'
import type { RingLink } from '../link/ring-link'
import type { RingClock, RingTimerHandle } from '../ports'
import type { RingRadioArbitrator } from '../radio/radio-arbitrator'
import type { RingBlePort } from '../radio/ring-ble-port'
import { createSubscriptionSlot } from '../subscription-slot'
import type { RingReporter } from '../telemetry/ring-reporter'
import {
  type CaptureAbortReason,
  createInitialRingFleetState,
  findRing,
  projectFleetSnapshot,
  type RingFleetEvent,
  type RingFleetState,
  type RingNormalizationEffect,
} from './fleet-state'
import { transitionRingFleetState } from './fleet-state-machine'

export interface RingFleetOptions {
  readonly port: RingBlePort
  readonly arbitrator: RingRadioArbitrator
  readonly gateway: RingDeviceGateway
  readonly store: RingDeviceStore
  readonly firmwareService: RingFirmwareService
  readonly powerSaveGuard: RingPowerSaveGuard
  readonly captureSink: RingCaptureSink
  readonly host: Pick<RingCaptureHostCallbacks, 'onOtherRingPressed'>
  readonly clock: RingClock
  readonly reporter: RingReporter
  readonly initialRevision: number
  readonly timings?: Partial<RingLinkTiming>
  getActiveUserId(): string | null
  onActiveUserChange(listener: (userId: string | null) => void): Off
  /** Null while nobody is signed in. */
  resolveAuth(): Promise<RingHostCredentials | null>
}

/** The user for whom a flow works. The flow asks `isCurrent` after every wait, and stops when the user has changed. */
export interface RingEpochTicket {
  readonly userId: string
  isCurrent(): boolean
}

/** A scan or connect of the pairing dialog. It also stops being current when it is cancelled or another one begins. */
export interface PairingAttempt extends RingEpochTicket {
  readonly ticket: RingEpochTicket
  readonly signal: AbortSignal
}

/** Whoever cancels the attempt disposes of this link. */
interface ActivePairingLink {
  readonly kind: 'staged' | 'force_rebind'
  readonly ticket: RingEpochTicket
  readonly link: RingLink
}

/** What the flows of the fleet share. */
export type RingFleetKernel = ReturnType<typeof createRingFleetKernel>

export const CANCELLED: RingCommandResult = { ok: false, cancelled: true }
export const failWith = (code: RingErrorCode): RingCommandResult => ({ ok: false, code })

const PRIMARY_SWITCH_REASONS: Readonly<Record<CaptureAbortReason, RingPrimarySwitchReason>> = {
  user_switched: 'suspended',
  radio_off: 'radio_off',
  disconnected: 'disconnected',
  switched: 'switched',
  unbinding: 'switched',
}

export function createRingFleetKernel(options: RingFleetOptions) {
  const links = new Map<string, RingLink>()
  const retiredFlashes = new Set<RingLink>()
  const backgroundTasks = new Set<Promise<unknown>>()
  const snapshots = createSubscriptionSlot<[snapshot: RingFleetSnapshot]>()
  const loop = createEffectLoop<RingFleetState, RingFleetEvent, RingNormalizationEffect>({
    initial: createInitialRingFleetState(options.initialRevision),
    reduce: transitionRingFleetState,
    run: runEffect,
  })
  const { getState } = loop
  const getSnapshot = () => projectFleetSnapshot(getState())
  let publishedRevision = options.initialRevision
  let batchDepth = 0
  let isDestroyed = false

  function runEffect(effect: RingNormalizationEffect): void {
    switch (effect.type) {
      case 'abort_active_capture_and_clear_tail':
        links.get(effect.ringId)?.setSessionActive(false)
        break
      case 'sync_capture_primary_ring':
        // From the state, since the effect before may have caused another election.
        options.captureSink.setPrimaryRing(
          getState().primaryRingId,
          PRIMARY_SWITCH_REASONS[effect.reason ?? 'switched'],
        )
        break
      case 'persist_primary_ring':
        trackBackgroundTask(
          options.store.updateUser(effect.userId, (stored) =>
            getState().userEpoch === effect.userEpoch ? { ...stored, primaryRingId: effect.ringId } : stored,
          ),
        )
        break
      case 'sync_power_save_blocker':
        syncPowerSaveGuard()
        break
      case 'clear_connection_limit':
        dismissRingError(effect.ringId)
        break
      default:
        assertNever(effect)
    }
  }

  /** The view is patched too, because a ring can show an error that no link has. */
  function dismissRingError(ringId: string): void {
    const link = links.get(ringId)
    link?.dismissError()
    const view = findRing(getState(), ringId)
    if (view === undefined) return
    const offlineState = link?.isManuallyDisconnected() ? 'manually_disconnected' : 'naturally_offline'
    const connectionState = view.connectionState === 'error' ? offlineState : view.connectionState
    loop.dispatch({ type: 'PATCH_RING_VIEW', ringId, patch: { errorCode: null, connectionState } })
  }

  function syncPowerSaveGuard(): void {
    options.powerSaveGuard.syncActive(retiredFlashes.size > 0 || shouldPreventSleepForRings(getState().rings))
  }

  /** The teardown waits for the task. Its failure is ignored: the store and the gateway report their own. */
  function trackBackgroundTask(task: Promise<unknown>): void {
    const settled: Promise<unknown> = task.catch(() => {}).then(() => backgroundTasks.delete(settled))
    backgroundTasks.add(settled)
  }

  /** Listeners hear once, afterwards, of all the changes that `batch` makes. */
  function runAtomicBatch(batch: () => void): void {
    batchDepth += 1
    try {
      batch()
    } finally {
      batchDepth -= 1
      const { revision } = getState()
      if (batchDepth === 0 && revision !== publishedRevision) {
        publishedRevision = revision
        snapshots.notify(getSnapshot())
      }
    }
  }

  function captureEpochTicket(): RingEpochTicket | null {
    const { userEpoch, activeUserId: userId } = getState()
    if (userId === null || isDestroyed) return null
    return { userId, isCurrent: () => !isDestroyed && getState().userEpoch === userEpoch }
  }

  return {
    ...options,
    timing: resolveLinkTimingConfig(options.timings),
    /** By ring id. A link that is still being paired is not among them. */
    links,
    linkTeardowns: new Map<RingLink, Off>(),
    offlineSlowTimers: new Map<RingLink, RingTimerHandle>(),
    /** What the backend said about the owner, asked once for each connection. */
    ownershipChecks: new WeakMap<RingLink, Promise<RingBindingOwnership | null>>(),
    /** Links that have left the fleet and still finish a flash. */
    retiredFlashes,
    pairing: { attempt: new AbortController(), activeLink: null as ActivePairingLink | null },
    backgroundTasks,
    trackBackgroundTask,
    syncPowerSaveGuard,
    dismissRingError: (ringId: string) => runAtomicBatch(() => dismissRingError(ringId)),
    getState,
    getSnapshot,
    subscribe: snapshots.subscribe,
    runAtomicBatch,
    dispatch(event: RingFleetEvent): void {
      if (!isDestroyed) runAtomicBatch(() => loop.dispatch(event))
    },
    captureEpochTicket,
    succeed: (): RingCommandResult => ({ ok: true, snapshot: getSnapshot() }),
    isDestroyed: () => isDestroyed,
    markDestroyed(): void {
      isDestroyed = true
      snapshots.clear()
    },
  }
}

export function isRecordingFrom({ getState, captureSink }: RingFleetKernel, ringId: string): boolean {
  return getState().primaryRingId === ringId && captureSink.isRecordingActive()
}
