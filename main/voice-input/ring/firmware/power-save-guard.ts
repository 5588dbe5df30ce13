import type { PowerSaveBlocker } from 'electron'
import type { RingView } from '#shared/ring-domain/ring-snapshot'

export type PowerSaveBlockerPort = Pick<PowerSaveBlocker, 'start' | 'stop' | 'isStarted'>

/** Keeps the computer awake while firmware is written. It holds one blocker at most. */
export interface RingPowerSaveGuard {
  syncActive(shouldPreventSleep: boolean): void
  dispose(): void
}

export function shouldPreventSleepForRings(rings: readonly RingView[]): boolean {
  return rings.some((ring) => ring.connectionState === 'updating_firmware' && ring.dfuState.status === 'flashing')
}

export function createRingPowerSaveGuard(blocker: PowerSaveBlockerPort): RingPowerSaveGuard {
  let heldId: number | null = null
  let isDisposed = false

  function syncActive(shouldPreventSleep: boolean): void {
    const startedId = heldId !== null && blocker.isStarted(heldId) ? heldId : null
    if (shouldPreventSleep && !isDisposed) {
      heldId = startedId ?? blocker.start('prevent-app-suspension')
    } else {
      heldId = null
      if (startedId !== null) blocker.stop(startedId)
    }
  }

  return {
    syncActive,
    dispose() {
      isDisposed = true
      syncActive(false)
    },
  }
}
