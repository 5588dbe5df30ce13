import type { ReactNode } from 'react'
import { useWorkspaceLayout } from '#renderer/shell/columns/workspace-layout'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { MASONRY_LANES, masonryLaneSpec } from './masonry-lanes'
import type { MasonryWidth, SettleKind } from './masonry-width-session'
import { useBoardVirtualizer } from './use-board-virtualizer'
import { useMasonryWidth } from './use-masonry-width'
import type { Pagination } from './use-pagination'

const LOOK_AHEAD_PER_LANE = 8

const SETTLE_TRANSITIONS: Record<SettleKind, string> = {
  'width-tween': 'transform 220ms cubic-bezier(0.2, 0, 0, 1)',
  toggle: 'transform 300ms var(--curve-panel)',
}

interface MasonryGridProps<Item> {
  items: readonly Item[]
  scrollElement: HTMLElement
  /** Remount the grid when it changes. */
  scopeKey: string
  pagination: Pagination
  onShow?: (keys: readonly string[]) => void
  getItemKey: (item: Item) => string
  estimateSize: (item: Item, laneWidth: number) => number
  /** Called for every visible item while scrolling: return a memoised component. */
  renderItem: (item: Item) => ReactNode
}

/** Cards in lanes that fill the width. Only those near the viewport exist. */
export function MasonryGrid<Item>(props: MasonryGridProps<Item>) {
  const { rulerRef, ...width } = useMasonryWidth()
  return (
    // Without a navigation the frame asks for no inset, but the cards still keep off the edge of a phone.
    <div className="ps-[max(var(--workspace-masonry-inset),--spacing(3))] pe-4 max-md:pe-3">
      {/* Measured in place of the grid, whose own height changes with its width. */}
      <div ref={rulerRef} />
      {width.width > 0 && <MasonryVirtualGrid {...props} {...width} />}
    </div>
  )
}

function MasonryVirtualGrid<Item>({ width, settleKind, renderItem, ...list }: MasonryGridProps<Item> & MasonryWidth) {
  const { gutter } = MASONRY_LANES
  const { laneCount, laneWidth } = masonryLaneSpec(width, MASONRY_LANES)
  const { virtualItems, contentRef } = useBoardVirtualizer({
    ...list,
    lanes: laneCount,
    laneWidth,
    gap: gutter,
    paddingStart: useWorkspaceLayout()?.navigationChrome.masonryTopInset ?? gutter,
    paddingEnd: gutter,
    prefetchCount: LOOK_AHEAD_PER_LANE * laneCount,
  })
  const transition = usePrefersReducedMotion() || settleKind === null ? undefined : SETTLE_TRANSITIONS[settleKind]

  return (
    <div
      ref={contentRef}
      className="relative transition-opacity duration-panel ease-out motion-safe:starting:opacity-0"
    >
      {virtualItems.map(({ item, index, key, lane, start }) => (
        <div
          key={key}
          data-index={index}
          className="absolute top-0 left-0 contain-layout contain-style"
          style={{ width: laneWidth, transform: `translate(${lane * (laneWidth + gutter)}px, ${start}px)`, transition }}
        >
          {renderItem(item)}
        </div>
      ))}
    </div>
  )
}
