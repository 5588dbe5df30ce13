import { defaultRangeExtractor, type Range } from '@tanstack/react-virtual'
import { useCallback } from 'react'

/**
 * The `rangeExtractor` of a long list that renders the rows in view, and besides them those that must not go when they
 * are scrolled away, such as the one with the focus. -1 is none.
 */
export function useRangeWithRows(keptIndex: number, otherIndex = -1): (range: Range) => number[] {
  return useCallback(
    (range) => {
      const kept = [keptIndex, otherIndex].filter((index) => index >= 0 && index < range.count)
      return [...new Set([...defaultRangeExtractor(range), ...kept])].sort((one, other) => one - other)
    },
    [keptIndex, otherIndex],
  )
}
