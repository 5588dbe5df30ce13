import { requestNetworkFailed } from '#renderer/messages/request-errors'
import * as m from '#renderer/messages/ring'
import * as firmware from '#renderer/messages/ring-firmware'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import { MIN_VOICE_INPUT_RING_FIRMWARE_UPDATE_BATTERY_PERCENT } from '#shared/ring-domain/ring-limits'
import type { RingView } from '#shared/ring-domain/ring-snapshot'

type ErrorTexts = Readonly<Partial<Record<RingErrorCode, () => string>>>

export const FIRMWARE_UPDATE_BATTERY_PERCENT = String(MIN_VOICE_INPUT_RING_FIRMWARE_UPDATE_BATTERY_PERCENT)

const FIRMWARE_TEXTS: ErrorTexts = {
  RING_FIRMWARE_CHECK_FAILED: firmware.ringFirmwareCheckFailed,
  RING_FIRMWARE_DOWNLOAD_FAILED: firmware.ringFirmwareDownloadFailed,
  RING_FIRMWARE_INTEGRITY_FAILED: firmware.ringFirmwareIntegrityFailed,
  RING_FIRMWARE_SCHEME_UNSUPPORTED: firmware.ringFirmwareSchemeUnsupported,
  RING_FIRMWARE_UPDATE_FAILED: firmware.ringFirmwareUpdateFailed,
  RING_FIRMWARE_WATCHDOG_TIMEOUT: firmware.ringFirmwareUpdateFailed,
  RING_BATTERY_TOO_LOW: () => firmware.ringFirmwareBatteryTooLow({ percent: FIRMWARE_UPDATE_BATTERY_PERCENT }),
}

/** Failures that concern one ring, besides those of its connection, which its status row tells. */
const RING_TEXTS: ErrorTexts = {
  RING_WIPE_FAILED: m.ringWipeFailed,
  RING_BOUND_TO_OTHER_ACCOUNT: m.ringTakenOver,
  RING_BUSY: m.ringBusy,
  RING_NAME_EMPTY: m.ringNameNotChanged,
  RING_NAME_TOO_LONG: m.ringNameTooLong,
  RING_RENAME_FAILED: m.ringNameNotChanged,
  RING_RENAME_TIMEOUT: m.ringNameNotChanged,
}

/** States of the computer rather than of a ring. */
const RADIO_TOAST_TEXTS: ErrorTexts = {
  RING_BLUETOOTH_OFF: m.ringBluetoothOff,
  RING_BLUETOOTH_UNAUTHORIZED: m.ringBluetoothRefused,
  RING_BLUETOOTH_UNSUPPORTED: m.ringBluetoothUnsupported,
}

const RADIO_TEXTS: ErrorTexts = {
  RING_BLUETOOTH_OFF: m.ringBluetoothOffNotice,
  RING_BLUETOOTH_UNAUTHORIZED: m.ringBluetoothRefused,
  RING_BLUETOOTH_UNSUPPORTED: m.ringBluetoothUnsupportedDetail,
}

const ACTION_TEXTS: ErrorTexts = {
  RING_SCAN_FAILED: m.ringScanFailed,
  RING_AUTH_REQUIRED: m.ringSignInAgain,
}

/** Failures of a pairing that moving or charging the ring does not help against. */
const PAIRING_TEXTS: ErrorTexts = {
  ...RADIO_TEXTS,
  ...ACTION_TEXTS,
  RING_BIND_STATUS_FAILED: requestNetworkFailed,
  RING_BIND_FAILED: requestNetworkFailed,
}

const UNBIND_TEXTS: ErrorTexts = {
  RING_UNBIND_BUSY: m.ringBusy,
  RING_UNBIND_WIPE: m.ringRemoveWipeFailed,
  RING_AUTH_REQUIRED: m.ringSignInAgain,
}

const read = (texts: ErrorTexts, code: RingErrorCode | null) => (code && texts[code]?.()) ?? null

export const ringFirmwareErrorCopy = (code: RingErrorCode | null) => read(FIRMWARE_TEXTS, code)
export const ringErrorCopy = (code: RingErrorCode | null) => read(RING_TEXTS, code)
/** The toasts that tell the state of the radio. There is one at a time, until Bluetooth can be used. */
export const RADIO_TOAST = { id: 'ring-radio' }

/** For codes that a passing toast tells, and no dialog. */
export const ringToastCopy = (code: RingErrorCode | null) => read(RADIO_TOAST_TEXTS, code)
export const ringPairingErrorCopy = (code: RingErrorCode) => read(PAIRING_TEXTS, code) ?? m.ringConnectFailedDetail()
export const ringUnbindErrorCopy = (code: RingErrorCode) => read(UNBIND_TEXTS, code) ?? m.ringRemoveFailed()

/** A banner that lasts as long as the state that it tells. */
export const isPersistentRingCode = (code: RingErrorCode) => code in RADIO_TEXTS

export function ringBannerText(code: RingErrorCode | null, actionFailed: boolean): string | null {
  const text = read(RADIO_TEXTS, code)
  if (text !== null || !actionFailed || code === null) return text
  return read(ACTION_TEXTS, code) ?? m.ringActionFailed()
}

export function ringBannerAction(code: RingErrorCode): 'grant_bluetooth' | 'open_bluetooth_settings' | null {
  if (code === 'RING_BLUETOOTH_UNAUTHORIZED') return 'grant_bluetooth'
  return code === 'RING_BLUETOOTH_OFF' ? 'open_bluetooth_settings' : null
}

/** The code that the ring's status row tells already. */
export function ringStatusErrorCode({ connectionState, errorCode }: RingView): RingErrorCode | null {
  return connectionState === 'error' ? errorCode : null
}
