export interface Interval {
  readonly startMin: number
  readonly endMin: number
}

export interface ColumnItem<Item> {
  readonly item: Item
  readonly column: number
  readonly start: number
  /** Where the item ends as it is drawn. */
  readonly end: number
}

export interface OverlapCluster<Item> {
  readonly items: ColumnItem<Item>[]
  readonly columnCount: number
}

interface ClusterOptions<Item> {
  /** Among items of the same start, a lower number goes further left. */
  readonly priority?: (item: Item) => number
  readonly effectiveEnd?: (item: Item) => number
}

/** Groups the items that overlap, directly or through others, and gives each the leftmost free column. */
export function clusterOverlaps<Item extends Interval>(
  items: readonly Item[],
  { priority = () => 0, effectiveEnd = (item) => item.endMin }: ClusterOptions<Item> = {},
): OverlapCluster<Item>[] {
  const sorted = items
    .map((item) => ({ item, start: item.startMin, end: Math.max(effectiveEnd(item), item.startMin + 1) }))
    .sort((a, b) => a.start - b.start || priority(a.item) - priority(b.item) || b.end - a.end)

  const clusters: { items: ColumnItem<Item>[]; columnEnds: number[] }[] = []
  let clusterEnd = Number.NEGATIVE_INFINITY
  for (const entry of sorted) {
    const open = entry.start < clusterEnd ? clusters.at(-1) : undefined
    const cluster = open ?? { items: [], columnEnds: [] }
    if (open === undefined) clusters.push(cluster)
    const free = cluster.columnEnds.findIndex((end) => end <= entry.start)
    const column = free === -1 ? cluster.columnEnds.length : free
    cluster.columnEnds[column] = entry.end
    cluster.items.push({ ...entry, column })
    clusterEnd = Math.max(clusterEnd, entry.end)
  }
  return clusters.map((cluster) => ({ items: cluster.items, columnCount: cluster.columnEnds.length }))
}

export function overlaps(a: { start: number; end: number }, b: { start: number; end: number }): boolean {
  return a.start < b.end && b.start < a.end
}

/** How many columns the item can take, from its own to the right. */
export function columnSpan<Item>(entry: ColumnItem<Item>, { items, columnCount }: OverlapCluster<Item>): number {
  const blockers = items.filter((other) => other.column > entry.column && overlaps(entry, other))
  return Math.min(columnCount, ...blockers.map(({ column }) => column)) - entry.column
}
