export interface HistoryPosition {
  readonly currentIndex: number
  /** The highest index that is still ahead. */
  readonly maxIndex: number
}

/** A new entry cuts off everything that was ahead; any other move keeps it. */
export function moveHistoryPosition({ maxIndex }: HistoryPosition, index: number, action: string): HistoryPosition {
  return { currentIndex: index, maxIndex: action === 'PUSH' ? index : Math.max(maxIndex, index) }
}

export function historyIndexOf(location: { state: { __TSR_index?: number } }): number {
  return location.state.__TSR_index ?? 0
}
