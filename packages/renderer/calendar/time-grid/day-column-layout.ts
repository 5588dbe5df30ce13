import { DAY_MINUTES } from '#shared/calendar-domain/day'
import type { CalendarEvent, TimedSchedule } from '../model/calendar-event'
import { type DaySegment, splitTimedEventByDay } from '../model/day-placement'
import { clientTargetId } from '../model/event-identity'
import { type TodoTarget, todoMinute } from '../todos/grouped-todos'
import {
  type ColumnItem,
  clusterOverlaps,
  columnSpan,
  type Interval,
  type OverlapCluster,
  overlaps,
} from './overlap-clusters'

/** A shorter event is drawn this long, so that its title fits. */
export const MIN_VISIBLE_MIN = 22
const TODO_SLOT_MIN = 30
/** A chip is taller than its slot: todos closer than this share one. */
const TODO_CHIP_MIN = 37
const MAX_CROWDED_COLUMNS = 6
/** The share of a crowded column that is left for the events which do not fit. */
const OVERFLOW_WIDTH_PCT = 24

export interface TimedBlock extends DaySegment {
  readonly eventId: string
  readonly event: CalendarEvent
  readonly schedule: TimedSchedule
}

export interface TodoCluster extends Interval {
  readonly todos: readonly [TodoTarget, ...TodoTarget[]]
}

export interface Placement {
  readonly leftPct: number
  readonly widthPct: number
  /** Set for blocks that lie over each other. */
  readonly zIndex?: number
}

/** Stands for several overlapping events that a crowded column has no room for. */
export interface TimedOverflow extends Interval, Placement {
  readonly id: string
  readonly hiddenCount: number
  readonly previewTitle: string
  /** All blocks in its stretch, also the visible ones. */
  readonly blocks: readonly TimedBlock[]
}

export interface DayColumnLayout {
  readonly blocks: (TimedBlock & Placement)[]
  readonly clusters: (TodoCluster & Placement)[]
  readonly overflows: TimedOverflow[]
}

export function buildTimedDayBuckets(
  events: readonly CalendarEvent[],
  days: readonly string[],
): Map<string, TimedBlock[]> {
  const buckets = new Map(days.map((day): [string, TimedBlock[]] => [day, []]))
  for (const event of events) {
    const { schedule } = event
    if (schedule.kind === 'allDay') continue
    for (const segment of splitTimedEventByDay(schedule, days)) {
      buckets.get(segment.day)?.push({ ...segment, eventId: clientTargetId(event), event, schedule })
    }
  }
  return buckets
}

const isBlock = (item: TimedBlock | TodoCluster): item is TimedBlock => 'event' in item

export function drawnEnd({ startMin, endMin }: Interval): number {
  return Math.max(endMin, startMin + MIN_VISIBLE_MIN)
}

/** The todos come in the order of their times. */
function clusterTodos(todos: readonly TodoTarget[]): TodoCluster[] {
  const clusters: (Interval & { todos: [TodoTarget, ...TodoTarget[]] })[] = []
  for (const target of todos) {
    const startMin = Math.min(todoMinute(target.todo), DAY_MINUTES - TODO_SLOT_MIN)
    const last = clusters.at(-1)
    if (last !== undefined && startMin - last.startMin < TODO_CHIP_MIN) last.todos.push(target)
    else clusters.push({ startMin, endMin: startMin + TODO_SLOT_MIN, todos: [target] })
  }
  return clusters
}

export function layoutDayColumn(
  blocks: readonly TimedBlock[],
  todos: readonly TodoTarget[],
  maxColumns = 4,
): DayColumnLayout {
  const layout: DayColumnLayout = { blocks: [], clusters: [], overflows: [] }
  const mixedClusters = clusterOverlaps<TimedBlock | TodoCluster>([...blocks, ...clusterTodos(todos)], {
    priority: (item) => Number(!isBlock(item)),
    effectiveEnd: (item) => (isBlock(item) ? drawnEnd(item) : item.endMin),
  })

  for (const mixed of mixedClusters) {
    const items = mixed.items.map(({ item }) => item)
    const ownBlocks = items.filter(isBlock)
    if (ownBlocks.length === 0 || mixed.columnCount <= 2) {
      for (const item of splitEqually(mixed, 0, 100)) {
        if ('event' in item) layout.blocks.push(item)
        else layout.clusters.push(item)
      }
      continue
    }
    const slots = clusterOverlaps(items.filter((item): item is TodoCluster => !isBlock(item)))
    const stripPct = Math.min(44, 28 * Math.max(0, ...slots.map(({ columnCount }) => columnCount)))
    for (const slot of slots) layout.clusters.push(...splitEqually(slot, 100 - stripPct, stripPct))
    const areaPct = slots.length === 0 ? 100 : Math.max(40, 100 - stripPct - 2)
    for (const cluster of clusterOverlaps(ownBlocks, { effectiveEnd: drawnEnd })) {
      const placed = layoutEventCluster(cluster, maxColumns)
      layout.blocks.push(...placed.blocks.map((block) => scale(block, areaPct)))
      layout.overflows.push(...placed.overflows.map((overflow) => scale(overflow, areaPct)))
    }
  }
  return layout
}

function scale<Item extends Placement>(item: Item, areaPct: number): Item {
  return { ...item, leftPct: (item.leftPct * areaPct) / 100, widthPct: (item.widthPct * areaPct) / 100 }
}

function splitEqually<Item>(cluster: OverlapCluster<Item>, leftPct: number, widthPct: number): (Item & Placement)[] {
  const columnPct = widthPct / cluster.columnCount
  return cluster.items.map((entry) => ({
    ...entry.item,
    leftPct: leftPct + entry.column * columnPct,
    widthPct: columnSpan(entry, cluster) * columnPct,
  }))
}

function layoutEventCluster(
  cluster: OverlapCluster<TimedBlock>,
  maxColumns: number,
): Omit<DayColumnLayout, 'clusters'> {
  if (cluster.columnCount <= 2) return { blocks: splitEqually(cluster, 0, 100), overflows: [] }
  if (cluster.columnCount <= maxColumns) {
    return {
      blocks: cluster.items.map((entry) => shingle(entry, cluster, { areaPct: 100, mayGrow: true })),
      overflows: [],
    }
  }

  const columnCount = Math.min(MAX_CROWDED_COLUMNS, Math.max(1, maxColumns))
  const visible = { columnCount, items: cluster.items.filter(({ column }) => column < columnCount) }
  const hidden = cluster.items.filter(({ column }) => column >= columnCount)
  const areaPct = 100 - OVERFLOW_WIDTH_PCT
  const blocks = visible.items.map((entry) =>
    shingle(entry, visible, { areaPct, mayGrow: !hidden.some((other) => overlaps(entry, other)) }),
  )
  const overflows: TimedOverflow[] = []
  const edge = { leftPct: areaPct, widthPct: OVERFLOW_WIDTH_PCT, zIndex: columnCount + 2 }
  for (const run of clusterOverlaps(
    hidden.map(({ item }) => item),
    { effectiveEnd: drawnEnd },
  )) {
    const [first, second] = run.items
    if (first === undefined) continue
    if (second === undefined) blocks.push({ ...first.item, ...edge })
    else overflows.push({ ...toOverflow(first.item, run, cluster), ...edge })
  }
  return { blocks, overflows }
}

/** Each column lies over the one before it and leaves that one's left part free. */
function shingle(
  entry: ColumnItem<TimedBlock>,
  cluster: OverlapCluster<TimedBlock>,
  { areaPct, mayGrow }: { areaPct: number; mayGrow: boolean },
): TimedBlock & Placement {
  const step = areaPct / (cluster.columnCount + 1)
  const leftPct = entry.column * step
  const reachesEdge = mayGrow && entry.column + columnSpan(entry, cluster) === cluster.columnCount
  const isAlone = reachesEdge && entry.column === 0
  const widthPct = reachesEdge ? 100 - leftPct : step * 2
  return { ...entry.item, leftPct, widthPct, ...(!isAlone && { zIndex: entry.column + 2 }) }
}

function toOverflow(first: TimedBlock, run: OverlapCluster<TimedBlock>, cluster: OverlapCluster<TimedBlock>) {
  const stretch = { start: first.startMin, end: Math.max(...run.items.map(({ end }) => end)) }
  return {
    id: `overflow-${first.eventId}-${first.startMin}`,
    startMin: stretch.start,
    endMin: stretch.end,
    hiddenCount: run.items.length,
    previewTitle: first.event.title,
    blocks: cluster.items.filter((entry) => overlaps(entry, stretch)).map(({ item }) => item),
  }
}
