import type { RingErrorCode } from './ring-errors'
import type { RingRadioBlocker } from './scan-failure'

export const RING_CONNECTION_STATES = [
  'online',
  'connecting',
  'reconnecting',
  'naturally_offline',
  'manually_disconnected',
  'renaming',
  'updating_firmware',
  'disconnecting',
  'error',
] as const

export type RingConnectionState = (typeof RING_CONNECTION_STATES)[number]
export type RingLinkQuality = 'good' | 'fair' | 'weak'
export type RingChargingState = 'not_charging' | 'charging' | 'full'
export type RingDfuSource = 'cloud' | 'local'

interface RingDfuProgress {
  readonly source: RingDfuSource
  /** Null for a local package. */
  readonly targetVersion: string | null
  readonly percent: number
}

/** The progress or outcome of a firmware update. `phase` is the updater's own name for its latest step. */
export type RingDfuState =
  | { readonly status: 'idle' }
  | (RingDfuProgress & { readonly status: 'downloading' })
  | (RingDfuProgress & { readonly status: 'flashing'; readonly phase: string | null })
  | {
      readonly status: 'succeeded'
      readonly source: RingDfuSource
      readonly previousVersion: string | null
      readonly currentVersion: string | null
    }
  | {
      readonly status: 'failed'
      readonly source: RingDfuSource
      readonly code: RingErrorCode
      readonly percent: number
      readonly phase: string | null
    }

export interface RingBatteryReading {
  /** Null until read, and while the ring reports only "charging" or "full". */
  readonly batteryPercent: number | null
  readonly isCharging: boolean
  readonly chargingState: RingChargingState
}

/** The result of the last firmware check. */
export interface RingFirmwareMeta {
  readonly latestFirmwareVersion: string | null
  readonly firmwareUpdateAvailable: boolean
  readonly firmwareCheckStatus: 'unknown' | 'checking' | 'up_to_date' | 'available' | 'failed'
  readonly firmwareCheckErrorCode: 'RING_AUTH_REQUIRED' | 'RING_FIRMWARE_CHECK_FAILED' | null
}

export interface RingView extends RingBatteryReading, RingFirmwareMeta {
  readonly id: string
  readonly bluetoothId: string | null
  readonly macAddress: string | null
  /** While renaming, the requested name. */
  readonly name: string
  readonly connectionState: RingConnectionState
  /** Only while online or connecting. */
  readonly rssi: number | null
  /** Only while online. */
  readonly linkQuality: RingLinkQuality | null
  readonly hardwareVersion: string | null
  readonly protocolVersion: number | null
  readonly firmwareVersion: string | null
  /** The ring's file system still has to be wiped. */
  readonly pendingErase: boolean
  readonly dfuState: RingDfuState
  readonly errorCode: RingErrorCode | null
}

export interface RingScanCandidate {
  readonly id: string
  readonly bluetoothId: string
  readonly macAddress: string | null
  readonly name: string
  readonly rssi: number
  readonly firmwareVersion: string | null
  readonly protocolVersion: number | null
}

/** The state of the dialog that adds a ring. */
export type RingPairingFlow =
  | { readonly stage: 'idle' | 'scanning' }
  | { readonly stage: 'selecting'; readonly candidates: readonly RingScanCandidate[] }
  | {
      readonly stage: 'rebind_confirm_required'
      readonly step: 1 | 2
      readonly candidate: RingScanCandidate
      /** The other rings of the scan. */
      readonly candidates: readonly RingScanCandidate[]
      readonly ownerDisplayName: string | null
      readonly ownerLoginType: string | null
    }
  | { readonly stage: 'connecting' | 'rebinding'; readonly targetRingId: string; readonly targetName: string }
  | { readonly stage: 'succeeded'; readonly ringId: string }
  | { readonly stage: 'failed'; readonly code: RingErrorCode }

export interface RingFleetSnapshot {
  /** Rises with every change and never falls while the core runs. Pushes can skip values. */
  readonly revision: number
  readonly radioBlocker: RingRadioBlocker | null
  readonly rings: readonly RingView[]
  /** The ring that drives voice input. It is always online. */
  readonly primaryRingId: string | null
  readonly pairingFlow: RingPairingFlow
}

export const DEFAULT_VOICE_INPUT_RING_SNAPSHOT: RingFleetSnapshot = {
  revision: 0,
  radioBlocker: null,
  rings: [],
  primaryRingId: null,
  pairingFlow: { stage: 'idle' },
}

export function hasValidRingSnapshotInvariants(snapshot: {
  readonly rings: readonly Pick<RingView, 'id' | 'connectionState'>[]
  readonly primaryRingId: string | null
  readonly radioBlocker: RingRadioBlocker | null
}): boolean {
  const { rings, primaryRingId, radioBlocker } = snapshot
  const online = rings.filter((ring) => ring.connectionState === 'online')
  if (new Set(rings.map((ring) => ring.id)).size !== rings.length) return false
  if (radioBlocker !== null && online.length > 0) return false
  return primaryRingId === null || online.some((ring) => ring.id === primaryRingId)
}
