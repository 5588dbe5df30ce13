import type { RingBatteryReading, RingChargingState } from '#shared/ring-domain/ring-snapshot'
import type { RingBatteryStatus, RingSystemInfo } from '../worker/ble-protocol'

/** What a ring reports in place of a level. */
const BATTERY_CHARGING = 101
const BATTERY_FULL = 102

const CHARGING_STATES: Readonly<Record<number, RingChargingState>> = { 1: 'charging', 2: 'full' }

function toReading(chargingState: RingChargingState, level = Number.NaN): RingBatteryReading {
  const percent = Math.round(level)
  const batteryPercent = level >= 0 && percent <= 100 ? percent : null
  return { batteryPercent, chargingState, isCharging: chargingState === 'charging' }
}

export function normalizeBatteryFromSystemControl(
  info: Pick<RingSystemInfo, 'battery' | 'charging'>,
): RingBatteryReading {
  if (info.battery === BATTERY_CHARGING) return toReading('charging')
  if (info.battery === BATTERY_FULL) return toReading('full')
  return toReading(CHARGING_STATES[info.charging] ?? 'not_charging', info.battery)
}

export function hasUsableBattery({ battery }: RingSystemInfo): boolean {
  return battery >= 0 && battery <= BATTERY_FULL
}

export function normalizeBatteryFromStatus({ chargingState, percent }: RingBatteryStatus): RingBatteryReading {
  return toReading(chargingState === 'notCharging' ? 'not_charging' : chargingState, percent)
}
