/*
 * Flattens a slide, its layout and its master into one list of elements in painting order, with
 * frames in percentages of the slide. Each shape tree is walked with a context that knows the part
 * being read and how to map group coordinates to the slide. A shape is read along with the
 * placeholders it inherits from, nearest first, so the first one that sets a frame or a fill wins.
 * Pictures, tables and text then go to readers of their own.
 */
import type { Frame, Slide, SlideElement, SlideSize } from './deck'
import { readParagraphs, readText, readTextStyle } from './shape-text'
import { type ColorReader, createColorReader, readFill } from './slide-colors'
import { child, childrenOf, descendants, numberOf, type XmlPart } from './xml-parts'

const MAX_SLIDE_ELEMENTS = 500
const MAX_TABLE = { rows: 100, columns: 30 }
/**
 * A shape that is not listed gets no radius. The length for a rounded rectangle is 1.5% of the
 * slide's width.
 */
const CORNERS: Readonly<Record<string, string>> = { ellipse: '50%', roundRect: '1.5cqw' }
const WHOLE_SLIDE: Frame = { left: 0, top: 0, width: '100%', height: '100%' }

export interface SlideSource {
  readonly slideSize: SlideSize
  relatedPart(part: XmlPart | undefined, type: string): XmlPart | undefined
  readPicture(path: string): Blob | undefined
}

/**
 * Still in the units of the slide size; only a frame is in percentages.
 */
interface Box {
  readonly x: number
  readonly y: number
  readonly cx: number
  readonly cy: number
}

interface Context extends SlideSource {
  /** The part that the shapes are in: the slide, its layout or its master. */
  readonly part: XmlPart
  /**
   * Unlike the part, the layout and the master stay the same whichever of the three is being read.
   */
  readonly layout: XmlPart | undefined
  readonly master: XmlPart | undefined
  readonly readColor: ColorReader
  /** From the coordinates of the current group to those of the slide. */
  place(box: Box): Box
}

export function readSlide(source: SlideSource, slide: XmlPart, index: number): Slide {
  const layout = source.relatedPart(slide, 'slideLayout')
  const master = source.relatedPart(layout, 'slideMaster')
  const readColor = createColorReader(master?.root, source.relatedPart(master, 'theme')?.root)
  const contextOf = (part: XmlPart): Context => ({ ...source, part, layout, master, readColor, place: (box) => box })
  const parts = [slide, layout, master].filter((part) => part !== undefined)

  // A part with this flag hides the parts behind it but still shows its own shapes. Set on the
  // layout, at index 1, it keeps the slide and the layout and drops the master.
  const lastShown = parts.findIndex(({ root }) => root.getAttribute('showMasterSp') === '0')
  // The order is reversed so that the master comes first and the slide last, on top of the others.
  const elements = (lastShown < 0 ? parts : parts.slice(0, lastShown + 1)).toReversed().flatMap((part) =>
    childrenOf(child(part.root, 'cSld', 'spTree'))
      // The placeholders of a layout only hold prompts.
      .filter((shape) => part === slide || placeholderOf(shape) === undefined)
      .flatMap((shape) => readElements(shape, contextOf(part))),
  )

  // The nearest part with a background wins. Its context is needed for the picture as well, since
  // the relationship ids belong to that part. The picture goes first in the list, under everything
  // else, and counts towards the limit of elements.
  const painter = parts.find(({ root }) => child(root, 'cSld', 'bg') !== undefined) ?? slide
  const background = child(painter.root, 'cSld', 'bg')
  return {
    index,
    background: readFill(child(background, 'bgPr'), readColor) ?? readColor(child(background, 'bgRef')),
    elements: [...readImage(background, WHOLE_SLIDE, contextOf(painter)), ...elements].slice(0, MAX_SLIDE_ELEMENTS),
  }
}

/**
 * Gives a list because a group yields many elements and an unsupported shape none. The property
 * nodes of a group come through here like its members, and fall out at the end since they match no
 * known name.
 */
function readElements(shape: Element, context: Context): SlideElement[] {
  if (shape.localName === 'grpSp') {
    const inner = enterGroup(child(shape, 'grpSpPr', 'xfrm'), context)
    return childrenOf(shape).flatMap((member) => readElements(member, inner))
  }
  // A newer kind of content comes with what older readers show instead, which is mostly a picture.
  if (shape.localName === 'AlternateContent') {
    return childrenOf(child(shape, 'Fallback') ?? child(shape, 'Choice')).flatMap((each) => readElements(each, context))
  }
  const lineage = [shape, ...inheritedShapes(shape, context)]
  const frame = readFrame(lineage, context)
  // Without a position of its own or an inherited one, a shape cannot be placed and is left out.
  if (frame === undefined) return []
  if (shape.localName === 'pic') return readImage(shape, frame, context)
  if (shape.localName === 'graphicFrame') return readGraphic(shape, frame, context)
  return shape.localName === 'sp' ? [readShape(lineage, frame, context)] : []
}

/**
 * The first child holds the non-visual properties under a name that differs by kind of shape, so
 * it is taken by position.
 */
function placeholderOf(shape: Element | undefined): Element | undefined {
  return child(childrenOf(shape)[0], 'nvPr', 'ph')
}

/** The master has one placeholder for all titles and one for all other content. */
function roleOf(placeholder: Element | undefined): string {
  const type = placeholder?.getAttribute('type') ?? 'body'
  // For example, ctrTitle becomes title, subTitle becomes body, and ftr stays as it is.
  return type === 'title' || type === 'ctrTitle' ? 'title' : ['dt', 'ftr', 'sldNum'].includes(type) ? type : 'body'
}

/** The placeholders of the layout and the master from which a shape takes what it does not set itself. */
function inheritedShapes(shape: Element, { layout, master }: Context): Element[] {
  const own = placeholderOf(shape)
  if (own === undefined) return []
  const find = (part: XmlPart | undefined, matches: (placeholder: Element) => boolean) =>
    descendants(part?.root, 'sp').find((candidate) => {
      const placeholder = placeholderOf(candidate)
      return placeholder !== undefined && matches(placeholder)
    })
  const hasRole = (placeholder: Element) => roleOf(placeholder) === roleOf(own)
  const hasIndex = (placeholder: Element) => placeholder.getAttribute('idx') === own.getAttribute('idx')
  // A layout can have several placeholders with the role body, so the index is tried first there
  // and the role only after it. The master is searched by role alone. The layout's match comes
  // before the master's, as callers take the first that sets a value.
  return [find(layout, hasIndex) ?? find(layout, hasRole), find(master, hasRole)].filter((each) => each !== undefined)
}

function readBox(transform: Element | undefined, offsetName = 'off', extentName = 'ext'): Box {
  const [offset, extent] = [child(transform, offsetName), child(transform, extentName)]
  return {
    x: numberOf(offset, 'x') ?? 0,
    y: numberOf(offset, 'y') ?? 0,
    cx: numberOf(extent, 'cx') ?? 0,
    cy: numberOf(extent, 'cy') ?? 0,
  }
}

/**
 * Members of a group use its inner coordinates. If the inner width is 4000 and starts at 0, and
 * the group is 2000 wide at 1000, the scale is 0.5 and a member at 400 lands at 1200. The result
 * goes through the outer context, so nested groups apply from the inside out. An inner extent of
 * zero takes the scale 1 instead of a division by zero.
 */
function enterGroup(transform: Element | undefined, context: Context): Context {
  const [outer, inner] = [readBox(transform), readBox(transform, 'chOff', 'chExt')]
  const [scaleX, scaleY] = [inner.cx > 0 ? outer.cx / inner.cx : 1, inner.cy > 0 ? outer.cy / inner.cy : 1]
  const place = ({ x, y, cx, cy }: Box) =>
    context.place({
      x: outer.x + (x - inner.x) * scaleX,
      y: outer.y + (y - inner.y) * scaleY,
      cx: cx * scaleX,
      cy: cy * scaleY,
    })
  return { ...context, place }
}

function readFrame(lineage: readonly Element[], { place, slideSize }: Context): Frame | undefined {
  // Shapes and pictures keep the transform in their properties, graphic frames directly below
  // themselves.
  const transform = lineage.map((shape) => child(shape, 'spPr', 'xfrm') ?? child(shape, 'xfrm')).find(Boolean)
  if (transform === undefined) return undefined
  const { x, y, cx, cy } = place(readBox(transform))
  // On a slide 12,192,000 wide, an x of 3,048,000 becomes 25%. The rotation is in 60,000ths of a
  // degree, so 5,400,000 becomes 90deg.
  const percent = (length: number, side: keyof SlideSize) => `${(length * 100) / slideSize[side]}%`
  const rotation = numberOf(transform, 'rot')
  return {
    left: percent(x, 'cx'),
    top: percent(y, 'cy'),
    width: percent(cx, 'cx'),
    height: percent(cy, 'cy'),
    rotate: rotation ? `${rotation / 60_000}deg` : undefined,
  }
}

function readShape(lineage: readonly Element[], frame: Frame, { master, readColor, slideSize }: Context): SlideElement {
  const [shape] = lineage
  const placeholder = placeholderOf(shape)
  const role = placeholder && roleOf(placeholder)
  // Titles and body text have a style each in the master. Dates, footers, slide numbers and shapes
  // that are no placeholder share the third.
  const masterStyle = child(
    master?.root,
    'txStyles',
    role === 'title' || role === 'body' ? `${role}Style` : 'otherStyle',
  )
  const bodies = lineage.map((each) => child(each, 'txBody'))
  // The order is the precedence: the shape, the layout, the master's placeholder, then the
  // master's general style.
  const listStyles = [...bodies.map((body) => child(body, 'lstStyle')), masterStyle]
  const fill = lineage.map((each) => readFill(child(each, 'spPr'), readColor)).find(Boolean)
  // Used only if no shape in the lineage has a fill. An index of 0 stands for no theme fill and
  // leaves the background unset.
  const themeFill = child(shape, 'style', 'fillRef')
  const paragraphs = readParagraphs(bodies[0], listStyles)
  // A free-form outline would come out as a block over its neighbours. Text can be white and needs it.
  const isFreeForm = child(shape, 'spPr', 'custGeom') !== undefined && paragraphs.length === 0
  const fallbackColor = readColor(child(shape, 'style', 'fontRef'))
  const style = {
    ...readTextStyle({ bodies, listStyles, fallbackColor, slideSize, readColor }),
    background: isFreeForm ? undefined : (fill ?? (numberOf(themeFill, 'idx') ? readColor(themeFill) : undefined)),
    borderRadius: CORNERS[child(shape, 'spPr', 'prstGeom')?.getAttribute('prst') ?? ''],
  }
  return { type: 'shape', frame, paragraphs, style }
}

function readImage(holder: Element | undefined, frame: Frame, { part, readPicture }: Context): SlideElement[] {
  // Ids are unique only within a part, so the lookup uses the part that holds the shape, which can
  // be the layout or the master.
  const relationship = part.relationships.get(descendants(holder, 'blip')[0]?.getAttribute('r:embed') ?? '')
  const picture = relationship && readPicture(relationship.path)
  return picture === undefined ? [] : [{ type: 'image', frame, picture }]
}

/** A table, or the picture that an embedded object comes with. */
function readGraphic(holder: Element, frame: Frame, context: Context): SlideElement[] {
  // If neither a table nor a picture can be read, a placeholder for the missing drawing keeps the
  // frame.
  const shown = descendants(holder, 'tbl').length > 0 ? readTable(holder, frame) : readImage(holder, frame, context)
  return shown.length > 0 ? shown : [{ type: 'missing', frame }]
}

function readTable(holder: Element, frame: Frame): SlideElement[] {
  // A cell with a gridSpan of 2 is followed by one marked hMerge, which the span already covers;
  // keeping it would push the rest of the row to the right. The column limit comes before that
  // filter, so covered cells count towards it.
  const rows = descendants(holder, 'tr')
    .slice(0, MAX_TABLE.rows)
    .map((row) =>
      childrenOf(row, 'tc')
        .slice(0, MAX_TABLE.columns)
        .filter((cell) => !cell.hasAttribute('hMerge') && !cell.hasAttribute('vMerge'))
        .map((cell) => ({
          text: readText(child(cell, 'txBody')),
          colSpan: numberOf(cell, 'gridSpan'),
          rowSpan: numberOf(cell, 'rowSpan'),
        })),
    )
  return rows.length === 0 ? [] : [{ type: 'table', frame, rows }]
}
