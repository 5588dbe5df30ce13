import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingBatteryReading, RingDfuSource, RingFirmwareMeta } from '#shared/ring-domain/ring-snapshot'
import type { RingRadioBlocker } from '#shared/ring-domain/scan-failure'
import type { RingKeepAliveSample } from './link-quality'
import type { ReconnectCycle, RingLinkCandidate, RingLinkHandshake } from './link-state'

type DfuStage = 'downloading' | 'flashing'

/** Each of these begins an operation, and so supersedes the one before. */
interface BeginningEvents {
  BEGIN_CONNECT: { candidate: RingLinkCandidate; isReconnect: boolean } & Partial<ReconnectCycle>
  ENTER_FAST_RECONNECT: ReconnectCycle
  BEGIN_MANUAL_DISCONNECT: object
  RADIO_BLOCKED: { blocker: RingRadioBlocker }
  BEGIN_RENAME: { requestedName: string; currentHandshake: RingLinkHandshake }
  BEGIN_DFU: {
    source: RingDfuSource
    targetVersion: string | null
    previousVersion: string
    stage: DfuStage
    currentHandshake: RingLinkHandshake
  }
  DESTROY: object
}

/** Results of an operation. They also carry its `opId`. */
interface ResultEvents {
  COMPLETE_HANDSHAKE: Omit<RingLinkHandshake, 'connectionGeneration'> & { battery: RingBatteryReading | null }
  MARK_CONNECT_ERROR: { errorCode: RingErrorCode; armSlowReconnect: boolean }
  COMPLETE_MANUAL_DISCONNECT: object
  RECORD_KEEPALIVE_RESULT: { sample: RingKeepAliveSample; nowMs: number; battery: RingBatteryReading | null }
  RECORD_RSSI_SAMPLE: { rssi: number | null; supported: boolean }
  APPLY_REFRESHED_DEVICE_DETAILS: { battery: RingBatteryReading | null; firmwareVersion: string | null }
  APPLY_CONFIRMED_NAME: { name: string }
  RENAME_OBSERVED_DISCONNECT: object
  COMPLETE_RENAME_IN_PLACE: { name: string }
  RESTORE_ONLINE_AFTER_RENAME_TIMEOUT: { errorCode: RingErrorCode }
  FAIL_RENAME_AFTER_DISCONNECT: { armSlowReconnect: boolean }
  ADVANCE_DFU_PROGRESS: { stage: DfuStage; percent: number; dfuPhase: string | null }
  DFU_OBSERVED_DISCONNECT: object
  FAIL_DFU: {
    source: RingDfuSource
    code: RingErrorCode
    percent: number
    dfuPhase: string | null
    restoreOnline: boolean
  }
}

interface OtherEvents {
  RADIO_RECOVERED: object
  MARK_STREAMING_FRAME: { nowMs: number; quietWindowMs: number }
  SET_SESSION_ACTIVE: { active: boolean }
  DEFER_DEVICE_REFRESH: { forceFirmwareCheck: boolean }
  CONSUME_DEFERRED_REFRESH: object
  RECORD_AUDIO_DISCONTINUITY: { nowMs: number }
  FINISH_DFU_SUCCEEDED: { source: RingDfuSource; previousVersion: string; currentVersion: string | null }
  UPDATE_FIRMWARE_META: { patch: Partial<RingFirmwareMeta> }
  UPDATE_PENDING_ERASE: { pendingErase: boolean }
  DISMISS_ERROR: object
}

type EventsOf<Fields> = { [Type in keyof Fields]: { readonly type: Type } & Readonly<Fields[Type]> }[keyof Fields]

export type RingLinkBeginningEvent = EventsOf<BeginningEvents>
export type RingLinkEvent =
  RingLinkBeginningEvent | (EventsOf<ResultEvents> & { readonly opId: number }) | EventsOf<OtherEvents>
export type RingLinkEventOf<Type extends RingLinkEvent['type']> = Extract<RingLinkEvent, { type: Type }>
