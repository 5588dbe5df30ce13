import type { SyncLimits } from '../limits'

interface FollowOptions {
  readonly limits: SyncLimits
  readonly signal: AbortSignal
  /** Returns how long it waited: the end can come early. */
  wait(ms: number): Promise<number>
  /** Returns whether the operation has ended. */
  poll(): Promise<boolean>
  onSlow(): void
}

/** Asks about an operation until it has ended: often at first, then at long intervals. */
export async function followOperation({ limits, signal, wait, poll, onSlow }: FollowOptions): Promise<void> {
  const { fastDelaysMs, fastBudgetMs, slowIntervalMs } = limits
  let elapsedMs = 0
  for (const delayMs of fastDelaysMs) {
    if (elapsedMs >= fastBudgetMs) break
    elapsedMs += await wait(Math.min(delayMs, fastBudgetMs - elapsedMs))
    if (signal.aborted || (await poll())) return
  }
  onSlow()
  do await wait(slowIntervalMs)
  while (!signal.aborted && !(await poll()))
}
