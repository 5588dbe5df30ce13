import type { ReactNode } from 'react'
import { trayRingCharging, trayRingChargingFull } from '#renderer/messages/native-menus'
import { ringBattery, ringBatteryCritical, ringBatteryLow } from '#renderer/messages/ring'
import type { RingView } from '#shared/ring-domain/ring-snapshot'

const CHARGING_TEXTS = { charging: trayRingCharging, full: trayRingChargingFull, not_charging: () => null }

function levelText(batteryPercent: number): ReactNode {
  const percent = String(batteryPercent)
  if (batteryPercent < 10) return <span className="text-destructive">{ringBatteryCritical({ percent })}</span>
  if (batteryPercent < 20) return <span className="text-warning">{ringBatteryLow({ percent })}</span>
  return ringBattery({ percent })
}

/** A ring on its charger may report no level. */
export function ringBatteryText(ring: Pick<RingView, 'batteryPercent' | 'chargingState'>): ReactNode {
  const charging = CHARGING_TEXTS[ring.chargingState]()
  if (ring.batteryPercent === null) return charging
  return (
    <span className="tabular-nums">
      {levelText(ring.batteryPercent)}
      {charging !== null && ` · ${charging}`}
    </span>
  )
}
