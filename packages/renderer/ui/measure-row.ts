import { measureElement, type Virtualizer } from '@tanstack/react-virtual'

/**
 * The `measureElement` of a long list that also renders rows out of view. Measuring each of them at once lays the page out
 * as many times, so their heights come later, all together.
 */
export function measureRow<Viewport extends Element, Row extends Element>(
  row: Row,
  entry: ResizeObserverEntry | undefined,
  list: Virtualizer<Viewport, Row>,
): number {
  const index = list.indexFromElement(row)
  const { startIndex, endIndex } = list.range ?? { startIndex: 0, endIndex: Infinity }
  const isNear = index >= startIndex - list.options.overscan && index <= endIndex + list.options.overscan
  if (entry || isNear) return measureElement(row, entry, list)
  return list.measurementsCache[index]?.size ?? list.options.estimateSize(index)
}
