import type { CSSProperties } from 'react'

/** In English Metric Units: 914,400 to the inch. */
export interface SlideSize {
  readonly cx: number
  readonly cy: number
}

/** A box in percentages of the slide. */
export type Frame = Pick<CSSProperties, 'left' | 'top' | 'width' | 'height' | 'rotate'>

export interface SlideParagraph {
  readonly text: string
  /** In hundredths of a point. */
  readonly size: number
}

export interface TableCell {
  readonly text: string
  readonly colSpan?: number
  readonly rowSpan?: number
}

export type SlideElement = { readonly frame: Frame } & (
  | { readonly type: 'shape'; readonly paragraphs: readonly SlideParagraph[]; readonly style: CSSProperties }
  | { readonly type: 'image'; readonly picture: Blob }
  /** A chart or a diagram, of which only the place is known. */
  | { readonly type: 'missing' }
  | { readonly type: 'table'; readonly rows: readonly (readonly TableCell[])[] }
)

export interface Slide {
  readonly index: number
  readonly background: string | undefined
  readonly elements: readonly SlideElement[]
}

export interface Deck {
  readonly slideSize: SlideSize
  readonly slides: readonly Slide[]
  readonly isCut: boolean
}
