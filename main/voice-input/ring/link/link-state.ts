import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import { resolveRingIdentity } from '#shared/ring-domain/ring-identity'
import type {
  RingBatteryReading,
  RingDfuSource,
  RingDfuState,
  RingFirmwareMeta,
} from '#shared/ring-domain/ring-snapshot'
import { EMPTY_RING_LINK_QUALITY_WINDOW, type GradedWindow } from './link-quality'

export interface RingLinkCandidate {
  readonly bluetoothId: string | null
  readonly macAddress: string | null
  readonly name: string
  readonly rssi: number | null
  readonly protocolVersion: number | null
}

/** What one connection was made with. */
export interface RingLinkHandshake {
  readonly connectionGeneration: number
  readonly connectedBluetoothId: string
  /** Empty when the ring reported none. */
  readonly firmwareVersion: string
  readonly hardwareVersion: string | null
}

export interface OnlinePhase extends GradedWindow {
  readonly kind: 'online'
  readonly opId: number
  readonly handshake: RingLinkHandshake
  /** Polling pauses until then, because the ring is sending keys or audio. */
  readonly streamingUntilMs: number
  readonly rssiSupported: boolean
  /** Null unless a refresh waits for the stream to end; then whether it forces a firmware check. */
  readonly deferredRefreshForce: boolean | null
  readonly errorCode: RingErrorCode | null
}

export interface ReconnectCycle {
  readonly attempt: number
  readonly maxAttempts: number
  /** Shown when the attempts run out. */
  readonly terminalErrorCode: RingErrorCode
}

export type RingLinkPhase =
  | {
      readonly kind: 'naturally_offline'
      readonly errorCode: RingErrorCode | null
      readonly slowReconnectArmed: boolean
    }
  | { readonly kind: 'manually_disconnected' }
  | { readonly kind: 'connecting'; readonly opId: number; readonly targetBluetoothId: string }
  | ({ readonly kind: 'reconnecting'; readonly opId: number } & ReconnectCycle)
  | OnlinePhase
  | {
      readonly kind: 'renaming'
      readonly opId: number
      readonly requestedName: string
      /** Null once the connection has dropped. */
      readonly liveBeforeDisconnect: RingLinkHandshake | null
    }
  | {
      readonly kind: 'updating_firmware'
      readonly opId: number
      readonly source: RingDfuSource
      readonly targetVersion: string | null
      readonly previousVersion: string
      readonly percent: number
      readonly dfuPhase: string | null
      /** Null once flashing has started. */
      readonly liveBeforeFlash: RingLinkHandshake | null
    }
  | { readonly kind: 'disconnecting'; readonly opId: number }
  | { readonly kind: 'error'; readonly errorCode: RingErrorCode; readonly slowReconnectArmed: boolean }
  | { readonly kind: 'destroyed' }

export interface RingLinkState extends RingLinkCandidate, RingBatteryReading {
  /** Changes when the ring's MAC address becomes known. */
  readonly id: string
  readonly hardwareVersion: string | null
  readonly firmwareVersion: string | null
  readonly firmwareMeta: RingFirmwareMeta
  readonly pendingErase: boolean
  /** A name that was written to the ring but is not confirmed. */
  readonly pendingRenameName: string | null
  readonly dfuState: RingDfuState
  /** A take is being captured from this ring. */
  readonly sessionActive: boolean
  readonly manuallyDisconnected: boolean
  /** Results that carry the id of an earlier operation change nothing. */
  readonly activeOpId: number
  readonly nextOpId: number
  /** The number of completed handshakes. */
  readonly connectionGeneration: number
  readonly phase: RingLinkPhase
}

export interface InitialRingLink {
  readonly candidate: RingLinkCandidate
  readonly initialOfflineKind?: 'naturally_offline' | 'manually_disconnected'
  readonly pendingErase?: boolean
  readonly hardwareVersion?: string | null
  readonly firmwareVersion?: string | null
}

export const DEFAULT_FIRMWARE_META: RingFirmwareMeta = {
  latestFirmwareVersion: null,
  firmwareUpdateAvailable: false,
  firmwareCheckStatus: 'unknown',
  firmwareCheckErrorCode: null,
}

export function createInitialRingLinkState(initial: InitialRingLink): RingLinkState {
  const { bluetoothId, macAddress, name, protocolVersion } = initial.candidate
  const manuallyDisconnected = initial.initialOfflineKind === 'manually_disconnected'
  return {
    id: resolveRingIdentity({ id: bluetoothId ?? macAddress ?? 'ring', macAddress }),
    bluetoothId,
    macAddress,
    name,
    rssi: null,
    batteryPercent: null,
    chargingState: 'not_charging',
    isCharging: false,
    hardwareVersion: initial.hardwareVersion ?? null,
    protocolVersion,
    firmwareVersion: initial.firmwareVersion ?? null,
    firmwareMeta: DEFAULT_FIRMWARE_META,
    pendingErase: initial.pendingErase ?? false,
    pendingRenameName: null,
    dfuState: { status: 'idle' },
    sessionActive: false,
    manuallyDisconnected,
    activeOpId: 0,
    nextOpId: 1,
    connectionGeneration: 0,
    phase: buildOfflinePhase(manuallyDisconnected),
  }
}

export function buildOfflinePhase(
  manuallyDisconnected: boolean,
  {
    errorCode = null,
    slowReconnectArmed = false,
  }: { errorCode?: RingErrorCode | null; slowReconnectArmed?: boolean } = {},
): RingLinkPhase {
  return manuallyDisconnected
    ? { kind: 'manually_disconnected' }
    : { kind: 'naturally_offline', errorCode, slowReconnectArmed }
}

export function buildFreshOnlinePhase(
  opId: number,
  handshake: RingLinkHandshake,
  errorCode: RingErrorCode | null = null,
): OnlinePhase {
  return {
    kind: 'online',
    opId,
    handshake,
    qualityWindow: EMPTY_RING_LINK_QUALITY_WINDOW,
    linkQuality: null,
    streamingUntilMs: 0,
    rssiSupported: true,
    deferredRefreshForce: null,
    errorCode,
  }
}

export function isInPhase({ phase }: RingLinkState, ...kinds: RingLinkPhase['kind'][]): boolean {
  return kinds.includes(phase.kind)
}

/** The Bluetooth id for which the worker may hold a connection on behalf of this link. */
export function resolveActiveGattBluetoothId(state: RingLinkState): string | null {
  const { phase, bluetoothId } = state
  if (phase.kind === 'online') return phase.handshake.connectedBluetoothId
  if (phase.kind === 'connecting') return phase.targetBluetoothId || bluetoothId
  return isInPhase(state, 'reconnecting', 'renaming', 'updating_firmware', 'disconnecting') ? bluetoothId : null
}
