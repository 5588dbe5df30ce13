import type { UsageCategory } from '#shared/backend-api/usage'
import type { UsageRange } from './usage-range'

export const USAGE_ROW_HEIGHT = 36
const MIN_PAGE_SIZE = 5
const MAX_PAGE_SIZE = 50

export interface UsageListing {
  readonly range: UsageRange
  readonly category: UsageCategory
  /** From 1. */
  readonly page: number
  /** 0 until the table has been measured. */
  readonly pageSize: number
}

export type UsageListingAction =
  | { readonly type: 'setRange'; readonly range: UsageRange }
  | { readonly type: 'setCategory'; readonly category: UsageCategory }
  | { readonly type: 'setPage'; readonly page: number }
  | { readonly type: 'measured'; readonly bodyHeight: number }

export const INITIAL_USAGE_LISTING: UsageListing = {
  range: { kind: 'preset', preset: 'month' },
  category: 'all',
  page: 1,
  pageSize: 0,
}

export function reduceUsageListing(listing: UsageListing, action: UsageListingAction): UsageListing {
  switch (action.type) {
    case 'setRange':
      return { ...listing, range: action.range, page: 1 }
    case 'setCategory':
      return { ...listing, category: action.category, page: 1 }
    case 'setPage':
      return { ...listing, page: action.page }
    case 'measured':
      return resize(listing, Math.floor(action.bodyHeight / USAGE_ROW_HEIGHT))
  }
}

/** The entry at the top of the page stays on the page. */
function resize(listing: UsageListing, rowsThatFit: number): UsageListing {
  const pageSize = Math.min(Math.max(rowsThatFit, MIN_PAGE_SIZE), MAX_PAGE_SIZE)
  if (pageSize === listing.pageSize) return listing
  const firstIndex = (listing.page - 1) * listing.pageSize
  return { ...listing, pageSize, page: Math.floor(firstIndex / pageSize) + 1 }
}

export interface UsagePagination {
  readonly page: number
  readonly pageSize: number
  readonly pageCount: number
  readonly total: number
  /** The pages with a button of their own. "gap" stands for the pages between two of them. */
  readonly buttons: readonly (number | 'gap')[]
}

export function paginate(page: number, pageSize: number, total: number): UsagePagination {
  const pageCount = Math.max(1, Math.ceil(total / Math.max(1, pageSize)))
  const shown = [1, page - 1, page, page + 1, pageCount].filter((each) => each >= 1 && each <= pageCount)
  const pages = [...new Set(shown)].sort((one, other) => one - other)
  const buttons = pages.flatMap((each, index): (number | 'gap')[] => {
    const skipped = each - (pages[index - 1] ?? 0) - 1
    // A gap of one page takes as much room as its button.
    if (skipped === 1) return [each - 1, each]
    return skipped > 1 ? ['gap', each] : [each]
  })
  return { page, pageSize, pageCount, total, buttons }
}
