import type { HotkeyGestureEvent } from '../ports/key-services'

/** Who lets go this soon after ending a hands-free take was slow, and has not spoken on. */
const SLOW_PRESS_MS = 1000

/** Keys that end a hands-free take and stay down begin the next one. Returns what a gesture means then. */
export function createFinishingPress() {
  let finish: Extract<HotkeyGestureEvent, { type: 'latched_finish' }> | null = null
  let isSameHold = false

  return (event: HotkeyGestureEvent): HotkeyGestureEvent => {
    if (event.type === 'latched_finish') finish = event
    if (event.type === 'shortcut_down') {
      const { activationTimestamp } = event
      isSameHold = activationTimestamp !== undefined && activationTimestamp === finish?.activationTimestamp
    }
    // The clock may have been set back.
    const isSlowPress = isSameHold && finish !== null && Math.abs(event.ts - finish.ts) < SLOW_PRESS_MS
    if (event.type !== 'shortcut_up' || !isSlowPress) return event
    return { type: 'shortcut_cancelled', ts: event.ts, reason: 'chord_disambiguated' }
  }
}
