import { useVirtualizer } from '@tanstack/react-virtual'
import { type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react'
import { measureRow } from '#renderer/ui/measure-row'
import { useRangeWithRows } from '#renderer/ui/use-range-with-rows'
import { useSelectedRows } from '#renderer/ui/use-selected-rows'
import { useScrollAnchor } from './use-scroll-anchor'

const OVERSCAN = 5
const ESTIMATED_ROW_HEIGHT_PX = 115

interface VirtualRowsProps<Row> {
  rows: readonly Row[]
  viewport: HTMLElement | null
  /** This row stays mounted when it is scrolled away. */
  keepAliveId: string | undefined
  /** This one is mounted before it is scrolled to. */
  soughtId: string | undefined
  renderRow(row: Row, index: number): ReactNode
}

export function VirtualRows<Row extends { readonly id: string }>(props: VirtualRowsProps<Row>) {
  const { rows, viewport, keepAliveId, soughtId, renderRow } = props
  const container = useRef<HTMLDivElement>(null)
  const [scrollMargin, setScrollMargin] = useState(0)
  const keptIndex = rows.findIndex(({ id }) => id === keepAliveId)
  const soughtIndex = rows.findIndex(({ id }) => id === soughtId)

  const virtualizer = useVirtualizer({
    count: rows.length,
    overscan: OVERSCAN,
    scrollMargin,
    // The first render has the rows of a full window, before the viewport is measured.
    initialRect: { width: window.innerWidth, height: window.innerHeight },
    estimateSize: () => ESTIMATED_ROW_HEIGHT_PX,
    getScrollElement: () => viewport,
    getItemKey: useCallback((index: number) => rows[index]?.id ?? index, [rows]),
    measureElement: measureRow,
    rangeExtractor: useRangeWithRows(keptIndex, soughtIndex, useSelectedRows(container)),
  })
  virtualizer.shouldAdjustScrollPositionOnItemSizeChange = () => false
  useScrollAnchor(viewport)

  // What stands above the list, such as the title, changes its height.
  useLayoutEffect(() => {
    if (viewport === null || container.current === null) return
    const top = container.current.getBoundingClientRect().top - viewport.getBoundingClientRect().top
    const margin = Math.round(top + viewport.scrollTop)
    if (Math.abs(margin - scrollMargin) > 1) setScrollMargin(margin)
  })

  return (
    <div ref={container} className="relative" style={{ height: virtualizer.getTotalSize() }}>
      {virtualizer.getVirtualItems().map(({ index, key, start }) => {
        const row = rows[index]
        return (
          row && (
            <div
              key={key}
              ref={virtualizer.measureElement}
              data-index={index}
              data-timeline-row={row.id}
              data-keep-alive={index === keptIndex ? 'true' : undefined}
              className="absolute inset-x-0"
              style={{ top: start - scrollMargin }}
            >
              {renderRow(row, index)}
            </div>
          )
        )
      })}
    </div>
  )
}
