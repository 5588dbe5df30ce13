import type { CSSProperties } from 'react'
import { clampWidth, NAVIGATION } from '#renderer/shell/columns/column-sizes'
import type { WorkspaceLayoutRecord } from '#renderer/shell/columns/workspace-layout'

const MAX_BLUR_PX = 4

/** 0 for the collapsed navigation, 1 for the expanded one, and between them while its edge is dragged. */
export function navigationOpenness({ navigationWidth, navigationChrome }: WorkspaceLayoutRecord): number {
  const { collapsedWidth } = navigationChrome
  return clampWidth((navigationWidth - collapsedWidth) / (NAVIGATION.MIN_WIDTH - collapsedWidth), 0, 1)
}

export function fadeStyle(shown: number): CSSProperties {
  return {
    opacity: shown,
    filter: shown === 1 ? 'none' : `blur(${(1 - shown) * MAX_BLUR_PX}px)`,
    visibility: shown === 0 ? 'hidden' : 'visible',
  }
}
