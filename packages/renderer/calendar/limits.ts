/** How writes to external calendars are followed. */
export const SYNC_LIMITS = {
  /** Between the first questions about a write: every second, then every other one. */
  fastDelaysMs: [...Array<number>(10).fill(1000), ...Array<number>(10).fill(2000)],
  fastBudgetMs: 30_000,
  slowIntervalMs: 15_000,
  /** Between the refetches that wait for a written series to be listed. */
  backfillDelaysMs: [4000, 6000, 10_000, 20_000, 30_000, 60_000],
  /** After this time the page stops waiting for that. */
  previewExpiryMs: 600_000,
  /** So many finished operations are remembered. */
  rememberedOperations: 200,
} as const

export type SyncLimits = {
  readonly [Name in keyof typeof SYNC_LIMITS]: (typeof SYNC_LIMITS)[Name] extends number ? number : readonly number[]
}
