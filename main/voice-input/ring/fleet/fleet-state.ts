import { DEFAULT_VOICE_INPUT_RING_NAME } from '#shared/ring-domain/ring-name'
import {
  DEFAULT_VOICE_INPUT_RING_SNAPSHOT,
  type RingFleetSnapshot,
  type RingPairingFlow,
  type RingView,
} from '#shared/ring-domain/ring-snapshot'
import type { RingRadioBlocker } from '#shared/ring-domain/scan-failure'
import type { StoredRememberedRing } from '../account/remembered-rings'
import { DEFAULT_FIRMWARE_META } from '../link/link-state'

export interface RingFleetState extends RingFleetSnapshot {
  /** Rises with every switch of the user. Work that began under an earlier value stops. */
  readonly userEpoch: number
  readonly activeUserId: string | null
  /** The ring that the user chose last. It is primary whenever it can be. */
  readonly preferredPrimaryRingId: string | null
  /** Becomes primary as soon as it can. */
  readonly pendingPrimaryRingId: string | null
  /** The ring of the running take, which no other ring replaces. */
  readonly takeRingId: string | null
  readonly unbindingRingIds: readonly string[]
  readonly activeWipeRingIds: readonly string[]
  readonly wipeErrorRingIds: readonly string[]
}

type RingEventType =
  | 'SELECT_PRIMARY_RING'
  | 'BEGIN_UNBIND_RING'
  | 'ABORT_UNBIND_RING'
  | 'COMPLETE_UNBIND_RING'
  | 'BEGIN_WIPE_RING'
  | 'COMPLETE_WIPE_RING'
  | 'FAIL_WIPE_RING'
  | 'DISMISS_WIPE_ERROR'

export type RingFleetEvent = Readonly<
  | { type: 'SWITCH_ACTIVE_USER'; userId: string | null }
  | { type: 'SEED_REMEMBERED_RINGS'; rings: readonly RingView[]; preferredPrimaryRingId: string | null }
  | { type: 'UPSERT_RING_VIEW'; ring: RingView; legacyRingIdToReplace?: string | null }
  | { type: 'PATCH_RING_VIEW'; ringId: string; patch: Partial<RingView> }
  | { type: 'SET_PENDING_PRIMARY_RING' | 'SET_TAKE_RING'; ringId: string | null }
  | { type: 'SET_PAIRING_FLOW'; pairingFlow: RingPairingFlow }
  | { type: 'SET_RADIO_BLOCKER'; radioBlocker: RingRadioBlocker | null }
  | { type: RingEventType; ringId: string }
>

export type CaptureAbortReason = 'user_switched' | 'radio_off' | 'unbinding' | 'switched' | 'disconnected'

export type RingNormalizationEffect = Readonly<
  | { type: 'abort_active_capture_and_clear_tail'; ringId: string; reason: CaptureAbortReason }
  | { type: 'sync_capture_primary_ring'; ringId: string | null; reason: CaptureAbortReason | null }
  | { type: 'persist_primary_ring'; userEpoch: number; userId: string; ringId: string }
  | { type: 'sync_power_save_blocker'; shouldPreventSleep: boolean }
  | { type: 'clear_connection_limit'; ringId: string }
>

export function createInitialRingFleetState(revision = 0): RingFleetState {
  return {
    ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT,
    revision,
    userEpoch: 0,
    activeUserId: null,
    preferredPrimaryRingId: null,
    pendingPrimaryRingId: null,
    takeRingId: null,
    unbindingRingIds: [],
    activeWipeRingIds: [],
    wipeErrorRingIds: [],
  }
}

export function projectFleetSnapshot(state: RingFleetState): RingFleetSnapshot {
  const { revision, radioBlocker, rings, primaryRingId, pairingFlow } = state
  return { revision, radioBlocker, rings, primaryRingId, pairingFlow }
}

export function findRing({ rings }: RingFleetState, ringId: string | null): RingView | undefined {
  return rings.find(({ id }) => id === ringId)
}

export function isUnbindingOrWiping(state: RingFleetState, ringId: string): boolean {
  return state.unbindingRingIds.includes(ringId) || state.activeWipeRingIds.includes(ringId)
}

/** Whether the ring is in the middle of something that must not be interrupted. */
export function isRingBusy(state: RingFleetState, { id, connectionState }: RingView): boolean {
  return isUnbindingOrWiping(state, id) || connectionState === 'updating_firmware' || connectionState === 'renaming'
}

export function createOfflineRememberedRingView(ring: StoredRememberedRing): RingView {
  return {
    id: ring.ringId,
    bluetoothId: ring.bluetoothId,
    macAddress: ring.macAddress,
    name: ring.name ?? DEFAULT_VOICE_INPUT_RING_NAME,
    connectionState: ring.manuallyDisconnected ? 'manually_disconnected' : 'naturally_offline',
    rssi: null,
    linkQuality: null,
    batteryPercent: null,
    isCharging: false,
    chargingState: 'not_charging',
    hardwareVersion: null,
    protocolVersion: null,
    firmwareVersion: null,
    ...DEFAULT_FIRMWARE_META,
    pendingErase: ring.pendingErase,
    dfuState: { status: 'idle' },
    errorCode: null,
  }
}
