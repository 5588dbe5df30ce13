import type { SyncLimits } from '../limits'
import type { SettledOperation } from './sync-snapshot'

interface BackfillOptions {
  readonly limits: SyncLimits
  now(): number
  settledOperations(): Iterable<SettledOperation>
  refetch(): void
  /** Called when a preview has waited too long. */
  onExpired(): void
}

/** Refetches until the backend lists the series that were just written. */
export function createSeriesBackfill(options: BackfillOptions) {
  const { limits, now, settledOperations, refetch, onExpired } = options
  let refetchTimer: ReturnType<typeof setTimeout> | undefined
  let expiryTimer: ReturnType<typeof setTimeout> | undefined
  let step = 0

  function stop(): void {
    clearTimeout(refetchTimer)
    clearTimeout(expiryTimer)
    refetchTimer = undefined
  }

  /** Call after every change of the settled operations. */
  function schedule(): void {
    const starts = [...settledOperations()].flatMap(({ keepSeriesPreview, settledAt }) =>
      keepSeriesPreview && settledAt !== undefined ? settledAt : [],
    )
    if (starts.length === 0) {
      stop()
      return
    }
    clearTimeout(expiryTimer)
    expiryTimer = setTimeout(onExpired, Math.max(0, Math.min(...starts) + limits.previewExpiryMs - now()))
    const delayMs = limits.backfillDelaysMs[step]
    if (refetchTimer !== undefined || delayMs === undefined) return
    refetchTimer = setTimeout(() => {
      refetchTimer = undefined
      step += 1
      refetch()
      schedule()
    }, delayMs)
  }

  return {
    schedule,
    restart(): void {
      stop()
      step = 0
    },
    stop,
  }
}
