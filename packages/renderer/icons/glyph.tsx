import { type ComponentProps, createElement, Fragment, type ReactNode, type SVGAttributes, useMemo } from 'react'
import { type Ink, toPathData } from './pen'

export type GlyphProps = ComponentProps<'svg'>
export type Glyph = (props: GlyphProps) => ReactNode

/**
 * A decorative drawing in the colour of the text around it. What the caller gives replaces the fixed attributes, but
 * never the drawing. The control that holds the glyph carries the name.
 */
/* @__NO_SIDE_EFFECTS__ */
export function createGlyph(attributes: SVGAttributes<SVGSVGElement>, draw: () => ReactNode): Glyph {
  let drawing: ReactNode
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each glyph, when its module loads
  return function Glyph(props) {
    drawing ??= draw()
    return useMemo(
      () => (
        <svg aria-hidden="true" {...attributes} {...props}>
          {drawing}
        </svg>
      ),
      [props],
    )
  }
}

type PathAttributes = SVGAttributes<SVGPathElement> & { [Name in `data-${string}`]?: string }

export function inkPath(ink: Ink, attributes?: PathAttributes) {
  return <path d={toPathData(ink)} {...attributes} />
}

/** A drawing of several parts that share their attributes. */
export function inkPaths(parts: readonly Ink[], attributes?: PathAttributes) {
  return createElement(Fragment, null, ...parts.map((part) => inkPath(part, attributes)))
}
