import type { PowerMonitor, PowerSaveBlocker } from 'electron'
import type { SuspendReason, SystemSuspendEvent } from '#shared/ipc/system'
import { createPageClaims } from './page-claims'

interface SleepGuardOptions {
  readonly blocker: PowerSaveBlocker
  readonly power: PowerMonitor
  onSuspend(reason: SuspendReason): void
  broadcastSuspended(event: SystemSuspendEvent): void
  broadcastResumed(event: SystemSuspendEvent): void
}

/** Keeps the display and the page awake while a page asks for it, and numbers each sleep and screen lock for the pages. */
export function createRecordingSleepGuard({ blocker, power, ...listeners }: SleepGuardOptions) {
  let blockerId: number | null = null
  let suspendEpoch = 0

  const claims = createPageClaims((page, isClaimed) => {
    // On a Mac a page counts as hidden as soon as its window is covered, and is slowed down.
    if (!page.isDestroyed()) page.setBackgroundThrottling(!isClaimed)
    if (blockerId !== null && !blocker.isStarted(blockerId)) blockerId = null
    if (claims.isClaimed()) blockerId ??= blocker.start('prevent-display-sleep')
    else if (blockerId !== null) {
      blocker.stop(blockerId)
      blockerId = null
    }
  })

  function suspend(reason: SuspendReason): void {
    suspendEpoch += 1
    claims.clear()
    try {
      listeners.onSuspend(reason)
    } finally {
      listeners.broadcastSuspended({ suspendEpoch, reason })
    }
  }

  power.on('suspend', () => suspend('system-sleep'))
  power.on('lock-screen', () => suspend('screen-locked'))
  power.on('resume', () => listeners.broadcastResumed({ suspendEpoch, reason: 'system-sleep' }))
  power.on('unlock-screen', () => listeners.broadcastResumed({ suspendEpoch, reason: 'screen-locked' }))

  return { setPreventSleep: claims.set }
}
