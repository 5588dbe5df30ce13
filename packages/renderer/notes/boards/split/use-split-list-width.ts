import { useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { panelWidths, storePanelWidth } from '#renderer/shell/columns/column-preferences'
import { clampWidth, LIST_MIN_WIDTH } from '#renderer/shell/columns/column-sizes'

export const SPLIT_LIST = { minWidth: LIST_MIN_WIDTH, defaultWidth: 320, maxWidth: 480 } as const

const PANEL_ID = 'boards-list'

/** The list pane's width: the stored one, or the one under the pointer while its edge is dragged. */
export function useSplitListWidth() {
  const committed = useStore(panelWidths)[PANEL_ID] ?? SPLIT_LIST.defaultWidth
  const [liveWidth, setLiveWidth] = useState<number | null>(null)
  return {
    width: clampWidth(liveWidth ?? committed, 0, SPLIT_LIST.maxWidth),
    resizing: liveWidth !== null,
    setLiveWidth,
    cancelResize: () => setLiveWidth(null),
    commitWidth(width: number): void {
      storePanelWidth(PANEL_ID, width)
      setLiveWidth(null)
    },
  }
}
