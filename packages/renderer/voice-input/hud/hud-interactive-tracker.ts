import { createFlagReport } from '../overlay/flag-report'

export interface HudInteractiveTracker {
  setCapsule(wantsPointer: boolean): void
  setToast(wantsPointer: boolean): void
  release(): void
}

/** Clicks pass through the window except while the pointer is over something that takes them. */
export function createHudInteractiveTracker(report: (interactive: boolean) => void): HudInteractiveTracker {
  const interactive = createFlagReport(report)
  let capsule = false
  let toast = false
  return {
    setCapsule(wantsPointer) {
      capsule = wantsPointer
      interactive.set(capsule || toast)
    },
    setToast(wantsPointer) {
      toast = wantsPointer
      interactive.set(capsule || toast)
    },
    release: interactive.release,
  }
}
