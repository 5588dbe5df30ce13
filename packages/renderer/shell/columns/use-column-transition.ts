import { useEffect } from 'react'
import { setColumnAnimating } from '../workspace-width'
import type { ColumnName } from './layout-columns'
import { useWidthTransition } from './use-width-transition'
import { useFrameLayout } from './workspace-layout'

/** The width transition of one of the frame's columns, during which pages hold their width. */
export function useColumnTransition(
  column: ColumnName,
  width: number,
  options: Parameters<typeof useWidthTransition>[1] = {},
) {
  const { isResizing, availableWidth } = useFrameLayout()
  useEffect(() => () => setColumnAnimating(column, false), [column])
  return useWidthTransition(width, {
    ...options,
    snap: isResizing || options.snap,
    viewportWidth: availableWidth,
    onToggleStart(from, to) {
      setColumnAnimating(column, true)
      options.onToggleStart?.(from, to)
    },
    onSettled(settledWidth) {
      setColumnAnimating(column, false)
      options.onSettled?.(settledWidth)
    },
  })
}
