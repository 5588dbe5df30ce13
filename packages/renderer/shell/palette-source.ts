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

function fold(text: string): string {
  return text
    .normalize('NFKD')
    .replace(/\p{Diacritic}/gu, '')
    .toLowerCase()
}

/** Whether every word of the query occurs in the text, whatever their case and accents. */
export function matchesQuery(text: string, query: string): boolean {
  const folded = fold(text)
  return fold(query)
    .split(/\s+/)
    .every((word) => folded.includes(word))
}
