const DEFAULT_MAX_RESTARTS = 3
const DEFAULT_BACKOFF_MS: readonly number[] = [1000, 5000, 15_000]

export interface RestartSupervisorOptions<Exit> {
  /** The name of the supervised process, for messages. */
  readonly name: string
  restart(): void
  /** Asked at every unexpected exit, and again when the delay before the restart is over. */
  shouldRestart(): boolean
  readonly maxRestarts?: number
  /** The delay before each restart; the last one serves for all further restarts. */
  readonly backoffMs?: readonly number[]
  onRestartScheduled?(restart: { attempt: number; delayMs: number }): void
  onGaveUp(end: { attempts: number; lastExit: Exit }): void
}

export interface RestartSupervisor<Exit> {
  handleUnexpectedExit(exit: Exit): void
  /** Marks the process healthy: resets the restart budget, even after giving up. */
  notifyReady(): void
  dispose(): void
}

/** Starts something again that ended unexpectedly, a limited number of times and with growing delays. */
export function createRestartSupervisor<Exit>(options: RestartSupervisorOptions<Exit>): RestartSupervisor<Exit> {
  const { maxRestarts = DEFAULT_MAX_RESTARTS, backoffMs = DEFAULT_BACKOFF_MS } = options
  let attempts = 0
  let gaveUp = false
  let disposed = false
  let pendingRestart: NodeJS.Timeout | null = null

  function restartNow(): void {
    pendingRestart = null
    if (options.shouldRestart()) options.restart()
  }

  return {
    handleUnexpectedExit(exit) {
      if (disposed || gaveUp || pendingRestart !== null || !options.shouldRestart()) return
      if (attempts >= maxRestarts) {
        gaveUp = true
        options.onGaveUp({ attempts, lastExit: exit })
        return
      }
      const delayMs = backoffMs[Math.min(attempts, backoffMs.length - 1)] ?? 0
      attempts += 1
      options.onRestartScheduled?.({ attempt: attempts, delayMs })
      pendingRestart = setTimeout(restartNow, delayMs)
    },
    notifyReady() {
      attempts = 0
      gaveUp = false
    },
    dispose() {
      disposed = true
      if (pendingRestart !== null) clearTimeout(pendingRestart)
      pendingRestart = null
    },
  }
}
