/** Freshness of the paged lists: notes and shares. */
export const LIST_CACHE_TIMES = { staleTime: 5 * 60_000, gcTime: 10 * 60_000 }

/** Page parameters come back from disk, so anything but a positive number asks for the first page. */
export function toPageNumber(pageParam: unknown): number {
  return typeof pageParam === 'number' && Number.isFinite(pageParam) && pageParam > 0 ? pageParam : 1
}
