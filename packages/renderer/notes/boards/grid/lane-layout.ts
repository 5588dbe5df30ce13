/** One item's place. Until it is measured, `size` is its estimate. */
export interface Cell {
  readonly key: string
  index: number
  lane: number
  start: number
  size: number
  isMeasured: boolean
}

export interface LaneGeometry {
  readonly lanes: number
  readonly laneWidth: number
  readonly gap: number
  readonly paddingStart: number
  readonly paddingEnd: number
}

/** Leaves room for the header of a group. */
const OPENED_MARGIN_PX = 40

export type LaneLayout = ReturnType<typeof createLaneLayout>

/**
 * Places items in lanes, each under the shortest one, and keeps the reading position while items, sizes and lanes
 * change. A pass is plain arithmetic on cells that are updated in place, so that it stays cheap for a long list.
 */
export function createLaneLayout() {
  let cells: Cell[] = []
  let geometry: LaneGeometry = { lanes: 1, laneWidth: 0, gap: 0, paddingStart: 0, paddingEnd: 0 }
  let totalSize = 0
  let offset = 0
  let viewportSize = 0
  /** Held through a series of width changes, so that resizing back and forth ends where it began. */
  let pinned: { readonly cell: Cell; readonly distance: number } | null = null

  function cellsWithin(margin: number): Cell[] {
    const top = offset - margin
    const bottom = offset + viewportSize + margin
    const found: Cell[] = []
    for (const cell of cells) if (cell.start < bottom && cell.start + cell.size > top) found.push(cell)
    return found
  }

  /** Cells before `firstFree` stay in their lanes. */
  function place(firstFree: number): void {
    const { lanes, gap, paddingStart, paddingEnd } = geometry
    const ends = new Array<number>(lanes).fill(paddingStart)
    for (const cell of cells) {
      if (cell.index >= firstFree) cell.lane = indexOfLeast(ends)
      cell.start = ends[cell.lane] ?? paddingStart
      ends[cell.lane] = cell.start + cell.size + gap
    }
    totalSize = Math.max(...ends) - (cells.length > 0 ? gap : 0) + paddingEnd
  }

  /** Moves the offset with the pinned cell, or else with the visible cell that moved least. */
  function placeAnchored(firstFree: number, visible: readonly Cell[]): void {
    const before = visible.map((cell) => ({ cell, distance: cell.start - offset }))
    place(firstFree)
    if (offset <= 0) return
    const isListed = ({ cell }: { cell: Cell }) => cells[cell.index] === cell
    const anchors = pinned !== null && isListed(pinned) ? [pinned] : before.filter(isListed)
    const offsets = anchors.map(({ cell, distance }) => cell.start - distance)
    offset = Math.max(0, offsets[indexOfLeast(offsets.map((next) => Math.abs(next - offset)))] ?? offset)
  }

  /** What the user has seen must not change lanes when a cell nearby turns out taller or shorter. */
  function firstUnseen(visible: readonly Cell[]): number {
    const lastSeen = visible.findLast((cell) => cell.isMeasured)
    return lastSeen === undefined ? (visible[0]?.index ?? 0) : lastSeen.index + 1
  }

  return {
    cellsWithin,
    getTotalSize: () => totalSize,
    /** The scroll offset that keeps the reading position. */
    getOffset: () => offset,

    setViewport(nextOffset: number, size: number): void {
      if (Math.abs(nextOffset - offset) >= 1) pinned = null
      offset = nextOffset
      viewportSize = size
    },

    setGeometry(next: LaneGeometry): void {
      const visible = cellsWithin(0)
      const first = visible.find((cell) => cell.start >= offset) ?? visible[0]
      if (first !== undefined) pinned ??= { cell: first, distance: first.start - offset }
      const firstFree = next.lanes === geometry.lanes ? firstUnseen(visible) : 0
      // Sizes at the old width are the best estimates for the new one.
      if (firstFree === 0) for (const cell of cells) cell.isMeasured = false
      geometry = next
      placeAnchored(firstFree, visible)
    },

    /**
     * Items that were listed before keep their sizes; only new ones are estimated. The open item is led to if it is new and
     * above the viewport: whoever has just written a note looks for it.
     */
    setItems(keys: readonly string[], estimateSize: (index: number) => number, openKey?: string): void {
      const wasListed = cells.some(({ key }) => key === openKey)
      const visible = cellsWithin(0)
      const unchanged = keys.findIndex((key, index) => cells[index]?.key !== key)
      const kept = unchanged === -1 ? keys.length : unchanged
      const firstFree = Math.min(kept, firstUnseen(visible))
      if (kept < cells.length) pinned = null
      const known = new Map(cells.slice(kept).map((cell) => [cell.key, cell]))
      cells = keys.map((key, index) => {
        const cell = index < kept ? cells[index] : known.get(key)
        if (cell === undefined) return { key, index, lane: 0, start: 0, size: estimateSize(index), isMeasured: false }
        cell.index = index
        return cell
      })
      placeAnchored(firstFree, visible)
      const opened = wasListed ? undefined : cells.find(({ key }) => key === openKey)
      if (opened && opened.start < offset) offset = Math.max(0, opened.start - OPENED_MARGIN_PX)
    },

    /** Takes measured sizes by index and returns whether any of them was news. */
    measure(sizes: ReadonlyMap<number, number>): boolean {
      const hasChanged = [...sizes].some(([index, size]) => cells[index]?.size !== size)
      const visible = hasChanged ? cellsWithin(0) : []
      const firstFree = firstUnseen(visible)
      for (const [index, size] of sizes) Object.assign(cells[index] ?? {}, { size, isMeasured: true })
      if (hasChanged) placeAnchored(firstFree, visible)
      return hasChanged
    },
  }
}

function indexOfLeast(values: readonly number[]): number {
  let least = 0
  for (let index = 1; index < values.length; index += 1) {
    if ((values[index] ?? 0) < (values[least] ?? 0)) least = index
  }
  return least
}
