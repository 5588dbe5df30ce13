const FIRST_BACKOFF_MS = 500

interface PaginationBackoffOptions {
  readonly shouldFetch: () => boolean
  /** Must reject when the page fails, or it would be asked for again at once. */
  readonly fetchNextPage: () => Promise<unknown>
  readonly maxBackoffMs?: number
}

/** Loads one page after another while `shouldFetch` holds, waiting longer after each failure. */
export function createPaginationBackoff({ shouldFetch, fetchNextPage, maxBackoffMs = 8000 }: PaginationBackoffOptions) {
  let isDisposed = false
  let isInFlight = false
  let retryTimer: ReturnType<typeof setTimeout> | undefined
  let failures = 0

  function notify(): void {
    if (isDisposed || isInFlight || retryTimer !== undefined || !shouldFetch()) return
    isInFlight = true
    fetchNextPage().then(
      () => settle(0),
      () => settle(failures + 1),
    )
  }

  function settle(failuresInRow: number): void {
    failures = failuresInRow
    isInFlight = false
    if (isDisposed) return
    if (failures === 0) queueMicrotask(notify)
    else retryTimer = setTimeout(retry, Math.min(FIRST_BACKOFF_MS * 2 ** (failures - 1), maxBackoffMs))
  }

  function retry(): void {
    retryTimer = undefined
    notify()
  }

  function dispose(): void {
    isDisposed = true
    clearTimeout(retryTimer)
  }

  return { notify, dispose }
}
