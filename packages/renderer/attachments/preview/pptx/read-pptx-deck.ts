/*
 * Turns the bytes of a PPTX archive into a deck. The presentation part gives the slide size and
 * the order of the slides; each slide is then read in turn, with layouts, masters and pictures
 * taken from a cache that lasts for this one call. Reading ends early at the slide limit or the
 * weight limit, and the deck then says that it is cut.
 */
import { unzipSync } from 'fflate'
import { fileKindOf, mimeTypeOf } from '#shared/files/file-kind'
import { inflateArchive } from '../archive/inflate-archive'
import type { Deck, Slide, SlideElement } from './deck'
import { readSlide, type SlideSource } from './read-slide'
import {
  descendants,
  numberOf,
  type ReadEntry,
  readXmlPart,
  relationshipsPathOf,
  withVisitLimit,
  type XmlPart,
} from './xml-parts'

const PRESENTATION_PATH = 'ppt/presentation.xml'
const MAX_SLIDES = 200
const XML_LIMITS = { bytes: 64 * 1024 * 1024, tags: 2_000_000 }
/** Shapes and table cells. A run of text of this length weighs as much as one of them. */
const MAX_DECK_WEIGHT = 30_000
const CHARACTERS_PER_WEIGHT = 50
const DEFAULT_SLIDE_SIZE = { cx: 12_192_000, cy: 6_858_000 }

export async function readPptxDeck(bytes: ArrayBuffer, signal: AbortSignal): Promise<Deck> {
  const entries = new Map(Object.entries(unzipSync(await inflateArchive(bytes, XML_LIMITS, signal))))
  const read: ReadEntry = (path) => entries.get(path)
  const presentation = readXmlPart(read, PRESENTATION_PATH)
  // Without its relationships the slide ids could not be resolved to paths.
  if (presentation === undefined || !entries.has(relationshipsPathOf(PRESENTATION_PATH))) {
    throw new Error('Invalid PPTX presentation')
  }
  const [size] = descendants(presentation.root, 'sldSz')
  // A size of zero also takes the default, because positions and the aspect ratio are divided by
  // these numbers.
  const slideSize = {
    cx: numberOf(size, 'cx') || DEFAULT_SLIDE_SIZE.cx,
    cy: numberOf(size, 'cy') || DEFAULT_SLIDE_SIZE.cy,
  }
  const listed = descendants(presentation.root, 'sldId')
    // The sections of a presentation list their slides again, by number.
    .flatMap((slide) => presentation.relationships.get(slide.getAttribute('r:id') ?? slide.id)?.path ?? [])
  // A set keeps the first occurrence, so the slides stay in the order of the presentation. Paths
  // without an entry in the archive drop out here.
  const paths = [...new Set(listed)].filter((path) => entries.has(path))
  if (paths.length === 0) throw new Error('No slides found')

  const source = { slideSize, ...createSharedParts(read) }
  const slides: Slide[] = []
  let weight = 0
  for (const path of paths.slice(0, MAX_SLIDES)) {
    const part = readXmlPart(read, path)
    if (part === undefined) continue
    // The index is the count of slides kept so far, so a part that could not be read leaves no gap
    // in the numbering.
    const slide = withVisitLimit(() => readSlide(source, part, slides.length))
    for (const element of slide.elements) weight += weightOf(element)
    // The slide that passes the limit is left out as a whole. If that is the first one, the deck
    // stays empty and the error below follows.
    if (weight > MAX_DECK_WEIGHT) break
    slides.push(slide)
    // Lets the page draw and take input between slides.
    await new Promise((resolve) => setTimeout(resolve))
    signal.throwIfAborted()
  }
  if (slides.length === 0) throw new Error('A slide is too large')
  // Slides that were skipped as unreadable count as cut, too: 5 paths with 4 slides read give
  // true.
  return { slideSize, slides, isCut: paths.length > slides.length }
}

/**
 * A shape with one paragraph of 100 characters weighs 4: 1 for itself, 1 for the paragraph and 2
 * for its text.
 */
function weightOf(element: SlideElement): number {
  if (element.type === 'image' || element.type === 'missing') return 1
  const boxes = element.type === 'table' ? element.rows.flat() : element.paragraphs
  return boxes.reduce((sum, { text }) => sum + 1 + text.length / CHARACTERS_PER_WEIGHT, 1)
}

/** Layouts, masters and pictures are read once for all slides. */
function createSharedParts(read: ReadEntry): Omit<SlideSource, 'slideSize'> {
  const parts = new Map<string, XmlPart | undefined>()
  const pictures = new Map<string, Blob>()
  return {
    relatedPart(part, type) {
      const path = [...(part?.relationships.values() ?? [])].find((relationship) => relationship.type === type)?.path
      // An undefined result is stored as well, so a part that cannot be read is not tried again
      // for each slide.
      if (path !== undefined && !parts.has(path)) parts.set(path, readXmlPart(read, path))
      return parts.get(path ?? '')
    },
    readPicture(path) {
      const bytes = read(path)
      // As an object URL an SVG would be a document of our own origin.
      const type = fileKindOf(path) === 'image' ? mimeTypeOf(path) : undefined
      if (bytes === undefined || type === undefined || type === 'image/svg+xml') return undefined
      if (!pictures.has(path)) pictures.set(path, new Blob([bytes.slice()], { type }))
      return pictures.get(path)
    },
  }
}
