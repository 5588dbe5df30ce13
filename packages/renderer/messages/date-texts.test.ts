/*
 * Checks that dayBucketOf sorts moments by local calendar day, up to the last millisecond before
 * each midnight.
 */
import { expect, test } from 'vitest'
import { dayBucketOf } from './date-texts'

// Months count from 0, so 2 is March; 9 March lies in the future.
test.each([
  [new Date(2026, 2, 3), 'today'],
  [new Date(2026, 2, 9), 'today'],
  [new Date(2026, 2, 2, 23, 59, 59, 999), 'yesterday'],
  [new Date(2026, 2, 2), 'yesterday'],
  [new Date(2026, 2, 1, 23, 59, 59, 999), 'older'],
])('%s', (at, bucket) => {
  // The first and the last minute of 3 March must give the same bucket.
  for (const now of [new Date(2026, 2, 3), new Date(2026, 2, 3, 23, 59)]) {
    expect(dayBucketOf(at.getTime(), now.getTime())).toBe(bucket)
  }
})
