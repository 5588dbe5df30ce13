/*
 * Keeps the latest suspend and resume events in memory, stamped with the time of recording, and
 * hands them out as a snapshot together with the highest epoch seen.
 */
import type { PowerLifecycle, PowerTransition } from '#shared/diagnostic-feedback/desktop-slice'
import type { SystemSuspendEvent } from '#shared/ipc/system'

const MAX_RECENT_POWER_TRANSITIONS = 10

/** Remembers the last sleeps, screen locks and wake-ups for problem reports. */
export function createPowerLifecycleRecorder(nowMs = Date.now) {
  let suspendEpoch = 0
  let transitions: readonly PowerTransition[] = []

  const record = (kind: PowerTransition['kind']) => (event: SystemSuspendEvent) => {
    const atMs = nowMs()
    // Never goes back: after epoch 4, an event with epoch 3 is recorded under 4.
    suspendEpoch = Math.max(suspendEpoch, event.suspendEpoch)
    const transition = { kind, suspendEpoch, reason: event.reason, atMs, atIso: new Date(atMs).toISOString() }
    // Builds a new array, so a snapshot handed out earlier does not change. An eleventh entry
    // pushes out the oldest.
    transitions = [...transitions, transition].slice(-MAX_RECENT_POWER_TRANSITIONS)
  }

  return {
    recordSuspended: record('suspended'),
    recordResumed: record('resumed'),
    getSnapshot: (): PowerLifecycle => ({ suspendEpoch, recentPowerTransitions: transitions }),
  }
}
