import { expect, test } from 'vitest'
import { INITIAL_USAGE_LISTING, paginate, reduceUsageListing } from './usage-listing'
import { boundsOf, spansOtherYears } from './usage-range'

test('a resized table keeps its first entry on the page, and a new filter starts at the first page', () => {
  const measured = reduceUsageListing(INITIAL_USAGE_LISTING, { type: 'measured', bodyHeight: 399 })
  expect(measured).toMatchObject({ page: 1, pageSize: 11 })
  const third = reduceUsageListing(measured, { type: 'setPage', page: 3 })
  const larger = reduceUsageListing(third, { type: 'measured', bodyHeight: 20 * 36 })
  expect(larger).toMatchObject({ page: 2, pageSize: 20 })
  expect(reduceUsageListing(larger, { type: 'measured', bodyHeight: 20 * 36 + 5 })).toBe(larger)
  expect(reduceUsageListing(larger, { type: 'setCategory', category: 'chat' }).page).toBe(1)
})

test.each([
  [1, 0, [1]],
  [1, 40, [1, 2, 3, 4]],
  [1, 90, [1, 2, 'gap', 9]],
  [5, 90, [1, 'gap', 4, 5, 6, 'gap', 9]],
  [4, 90, [1, 2, 3, 4, 5, 'gap', 9]],
  [9, 90, [1, 'gap', 8, 9]],
])('page %i of %i entries', (page, total, buttons) => {
  expect(paginate(page, 10, total).buttons).toEqual(buttons)
})

test('a range covers whole local days', () => {
  const now = new Date(2026, 0, 5, 16, 38)
  expect(boundsOf({ kind: 'preset', preset: 'week' }, now)).toEqual({ from: new Date(2025, 11, 30).getTime() })
  const days = { kind: 'days', from: '2026-01-02', to: '2026-01-03' } as const
  expect(boundsOf(days, now)).toEqual({ from: +new Date(2026, 0, 2), to: +new Date(2026, 0, 4) })
  expect([days, { kind: 'preset', preset: 'all' } as const].map((range) => spansOtherYears(range, now))).toEqual([
    false,
    true,
  ])
})
