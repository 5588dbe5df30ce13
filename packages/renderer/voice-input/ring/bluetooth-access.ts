import { useEffect } from 'react'
import {
  grantPermission,
  openSystemSettings,
  usePermissionActionRunner,
  usePermissionReading,
} from '#renderer/permission/permission-client'
import { pageToasts } from '#renderer/ui/toast-api'
import { isRefusal } from '#shared/permission-domain/readings'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import { type RingRadioBlocker, toRingScanErrorCode } from '#shared/ring-domain/scan-failure'
import { RADIO_TOAST } from './notices/error-texts'

const BLUETOOTH_SETTINGS_URL = 'x-apple.systempreferences:com.apple.preferences.Bluetooth'

export interface RingBluetoothAccess {
  readonly bluetoothRefused: boolean
  readonly granting: boolean
  /** Why the computer's Bluetooth cannot be used. */
  readonly radioCode: RingErrorCode | null
  readonly openBluetooth: () => void
  /** Opens the system's privacy settings when the user has refused before. */
  readonly grantBluetooth: () => void
}

/** Whoever refuses Bluetooth hides from us whether it is on. */
export function resolveRingRadioCode(
  blocker: RingRadioBlocker | null,
  bluetoothRefused: boolean,
): RingErrorCode | null {
  if (bluetoothRefused && blocker !== 'unsupported') return toRingScanErrorCode('unauthorized')
  return blocker && toRingScanErrorCode(blocker)
}

export function useRingBluetoothAccess(blocker: RingRadioBlocker | null): RingBluetoothAccess {
  const reading = usePermissionReading('bluetooth')
  const { pending, run } = usePermissionActionRunner()
  const bluetoothRefused = reading !== null && isRefusal(reading)
  const radioCode = resolveRingRadioCode(blocker, bluetoothRefused)
  useEffect(() => {
    if (radioCode === null) pageToasts.close(RADIO_TOAST.id)
  }, [radioCode])
  return {
    bluetoothRefused,
    granting: pending,
    radioCode,
    openBluetooth: () => openSystemSettings(BLUETOOTH_SETTINGS_URL),
    grantBluetooth: () => run(() => grantPermission('bluetooth')),
  }
}
