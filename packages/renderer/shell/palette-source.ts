import type { ReactNode } from 'react'

export interface PaletteItem {
  /** Unique among all sources. */
  readonly id: string
  readonly icon: ReactNode
  readonly title: string
  readonly subtitle?: string
  choose(): void
}

/** One group of the palette's results. */
export interface PaletteGroup {
  readonly label: string
  readonly items: readonly PaletteItem[]
  readonly isLoading?: boolean
  /** Present while the source has more. */
  readonly loadMore?: () => void
  readonly isLoadingMore?: boolean
  /** Present while the source has failed. */
  readonly retry?: () => void
}
