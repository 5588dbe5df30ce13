export interface HistoryPosition {
  readonly currentIndex: number
  /** The highest index that is still ahead. */
  readonly maxIndex: number
}

/** A new entry cuts off everything that was ahead; any other move keeps it. */
export function moveHistoryPosition({ maxIndex }: HistoryPosition, index: number, action: string): HistoryPosition {
  return { currentIndex: index, maxIndex: action === 'PUSH' ? index : Math.max(maxIndex, index) }
}

const START_KEY = 'tessaloom.history-start'

/**
 * The entry at which the account's history begins in this window. What lies before it may be another user's. The first
 * call for an account decides.
 */
export function historyStartOf(accountId: string, currentIndex: number): number {
  try {
    const [storedId, index] = sessionStorage.getItem(START_KEY)?.split(' ') ?? []
    if (storedId === accountId) return Number(index)
    // Without a former user the history is this one's from the beginning.
    const start = storedId === undefined ? 0 : currentIndex
    sessionStorage.setItem(START_KEY, `${accountId} ${start}`)
    return start
  } catch {
    return 0
  }
}

export function historyIndexOf(location: { state: { __TSR_index?: number } }): number {
  return location.state.__TSR_index ?? 0
}
