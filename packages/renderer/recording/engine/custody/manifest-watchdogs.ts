import type { Off } from '#shared/state/disposables'
import { MANIFEST_GRACE_TIMEOUT_MS, MANIFEST_GRACE_WINDOW_MS, MANIFEST_WRITE_TIMEOUT_MS } from '../limits'

export type ManifestWatchdogs = ReturnType<typeof createManifestWatchdogs>

/** Times manifest writes, without holding the machine's sleep against them. */
export function createManifestWatchdogs() {
  const watchdogs = new Set<{ arm(): void; disarm(): void }>()
  let isSuspended = false
  let graceDeadlineMs = 0

  function openGraceWindow(): void {
    graceDeadlineMs = Math.max(graceDeadlineMs, Date.now() + MANIFEST_GRACE_WINDOW_MS)
  }

  function watch(onTimeout: () => void): Off {
    let timer: ReturnType<typeof setTimeout> | undefined
    let wasExtended = false
    const disarm = () => clearTimeout(timer)

    function arm(): void {
      const armedAtMs = Date.now()
      const delayMs = armedAtMs < graceDeadlineMs ? MANIFEST_GRACE_TIMEOUT_MS : MANIFEST_WRITE_TIMEOUT_MS
      timer = setTimeout(() => {
        // A timer that fires this late has slept, whether or not the system said so.
        const hasSlept = Date.now() - armedAtMs > delayMs + MANIFEST_WRITE_TIMEOUT_MS
        if (hasSlept && !wasExtended) {
          wasExtended = true
          openGraceWindow()
          arm()
        } else {
          stop()
          onTimeout()
        }
      }, delayMs)
    }

    function stop(): void {
      disarm()
      watchdogs.delete(watchdog)
    }

    const watchdog = { arm, disarm }
    watchdogs.add(watchdog)
    if (!isSuspended) arm()
    return stop
  }

  return {
    watch,
    isSuspended: () => isSuspended,
    /** Whether the machine has been asleep, or waking up, at any time since then. */
    hasSleptSince: (atMs: number) => isSuspended || graceDeadlineMs > atMs,
    suspend(): void {
      isSuspended = true
      for (const watchdog of watchdogs) watchdog.disarm()
    },
    /** Also called for the user's own actions, which prove that the machine is awake. */
    resume(): void {
      if (!isSuspended) return
      isSuspended = false
      openGraceWindow()
      for (const watchdog of watchdogs) watchdog.arm()
    },
  }
}
