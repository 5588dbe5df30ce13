import type { CSSProperties } from 'react'
import type { SlideParagraph, SlideSize } from './deck'
import { type ColorReader, readFill } from './slide-colors'
import { child, childrenOf, descendants, numberOf } from './xml-parts'

const EMU_PER_HUNDREDTH_POINT = 127
const DEFAULT_FONT_SIZE = 1800
const MAX_TEXT_CHARACTERS = 10_000
const ALIGNMENTS: Readonly<Record<string, CSSProperties['textAlign']>> = { ctr: 'center', r: 'right', just: 'justify' }
const ANCHORS: Readonly<Record<string, string>> = { ctr: 'center', b: 'flex-end' }

const firstOf = <Value>(values: readonly (Value | null | undefined)[]) =>
  values.find((value) => value != null) ?? undefined

/** `listStyles` are the styles that the text inherits, nearest first. They decide on its bullets and sizes. */
export function readParagraphs(
  body: Element | undefined,
  listStyles: readonly (Element | undefined)[] = [],
): SlideParagraph[] {
  let room = MAX_TEXT_CHARACTERS
  const paragraphs = childrenOf(body, 'p').map((paragraph) => {
    const text = childrenOf(paragraph)
      .map((run) => (run.localName === 'br' ? '\n' : (child(run, 't')?.textContent ?? '')))
      .join('')
    const own = child(paragraph, 'pPr')
    const level = Math.min(8, Math.max(0, numberOf(own, 'lvl') ?? 0))
    const properties = [own, ...listStyles.map((style) => child(style, `lvl${level + 1}pPr`))]
    const bullet = properties
      .flatMap((each) => childrenOf(each))
      .find(({ localName }) => /^bu(None|Char|AutoNum)$/.test(localName))
    const mark = bullet === undefined || bullet.localName === 'buNone' ? '' : '• '
    const line = text === '' ? '' : `${'    '.repeat(level)}${mark}${text}`.slice(0, room)
    room -= line.length
    const runs = [child(paragraph, 'r', 'rPr'), ...properties.map((each) => child(each, 'defRPr'))]
    return { text: line, size: firstOf(runs.map((run) => numberOf(run, 'sz'))) ?? DEFAULT_FONT_SIZE }
  })
  return paragraphs.slice(0, paragraphs.findLastIndex(({ text }) => text.trim() !== '') + 1)
}

export const readText = (body: Element | undefined) =>
  readParagraphs(body)
    .map(({ text }) => text)
    .join('\n')

interface TextStyleSource {
  /** The shape's text body, then those of the placeholders that it fills. */
  readonly bodies: readonly (Element | undefined)[]
  readonly listStyles: readonly (Element | undefined)[]
  readonly fallbackColor: string | undefined
  readonly slideSize: SlideSize
  readonly readColor: ColorReader
}

/** The whole shape takes the style of its first run of text. Its size follows the width of the slide's box. */
export function readTextStyle({
  bodies,
  listStyles,
  fallbackColor,
  slideSize,
  readColor,
}: TextStyleSource): CSSProperties {
  const [run] = descendants(bodies[0], 'r')
  const paragraphs = [
    child(run?.parentElement ?? undefined, 'pPr'),
    ...listStyles.map((style) => child(style, 'lvl1pPr')),
  ]
  const runs = [child(run, 'rPr'), ...paragraphs.map((paragraph) => child(paragraph, 'defRPr'))]
  const attribute = (nodes: readonly (Element | undefined)[], name: string) =>
    firstOf(nodes.map((node) => node?.getAttribute(name))) ?? ''
  const shrink = (numberOf(child(bodies[0], 'bodyPr', 'normAutofit'), 'fontScale') ?? 100_000) / 100_000
  const size = (firstOf(runs.map((each) => numberOf(each, 'sz'))) ?? DEFAULT_FONT_SIZE) * shrink
  const [ownColor, ...inheritedColors] = runs.map((each) => readFill(each, readColor))
  return {
    fontSize: `${(size * EMU_PER_HUNDREDTH_POINT * 100) / slideSize.cx}cqw`,
    color: firstOf([ownColor, fallbackColor, ...inheritedColors]),
    fontWeight: attribute(runs, 'b') === '1' ? 700 : undefined,
    fontStyle: attribute(runs, 'i') === '1' ? 'italic' : undefined,
    textAlign: ALIGNMENTS[attribute(paragraphs, 'algn')],
    justifyContent:
      ANCHORS[
        attribute(
          bodies.map((body) => child(body, 'bodyPr')),
          'anchor',
        )
      ],
  }
}
