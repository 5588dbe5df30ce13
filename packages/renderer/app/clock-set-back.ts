import type { QueryClient } from '@tanstack/react-query'
import { watchDay } from '#renderer/foundation/browser/watch-day'

/** What was loaded while the clock was ahead would count as fresh until that time has really come. */
export function reloadWhenClockIsSetBack(client: QueryClient): () => void {
  let lastMs = 0
  return watchDay(() => {
    const nowMs = Date.now()
    if (nowMs < lastMs) void client.invalidateQueries()
    lastMs = nowMs
  })
}
