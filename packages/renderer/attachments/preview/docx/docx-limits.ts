import { defaultOptions, type HElement, type Options } from 'docx-preview'
import type { Unzipped } from 'fflate'
import type { NumberingPart } from './number-paragraphs'

/** Each is enough for several hundred pages. */
const MAX_ELEMENTS = 250_000
const MAX_CHARACTERS = 4_000_000

/** What we use of the renderer's document, for which it has no types. */
interface ParsedDocument {
  readonly documentPart?: unknown
  readonly numberingPart?: NumberingPart
  getPathById(part: unknown, id: string): string | null
  loadDocumentImage(id: string, part?: unknown): Promise<string | null>
  loadNumberingImage(id: string): Promise<string | null>
}

/**
 * Builds the renderer's nodes, and throws once there are too many. A small file can ask for millions, since a header is
 * drawn again on every page and a footnote for every reference.
 */
export function createLimitedBuilder(): Options['h'] {
  const total = { elements: 0, characters: 0 }
  return (node) => {
    total.elements += 1
    total.characters += node instanceof Node ? 0 : countCharacters(node)
    if (total.elements > MAX_ELEMENTS || total.characters > MAX_CHARACTERS) throw new Error('The document is too large')
    return defaultOptions.h(node)
  }
}

function countCharacters(node: HElement | string): number {
  if (typeof node === 'string') return node.length
  const values = [node.style, ...(node.children ?? [])]
  return values.reduce((sum: number, value) => sum + (typeof value === 'string' ? value.length : 0), 0)
}

/** The renderer would copy a picture for each place that shows it. This makes one URL for each, until the signal aborts. */
export function sharePictures(parsed: ParsedDocument, entries: Unzipped, signal: AbortSignal): void {
  const urls = new Map<string, string>()
  signal.addEventListener('abort', () => {
    for (const url of urls.values()) URL.revokeObjectURL(url)
  })

  async function loadPicture(id: string, part: unknown): Promise<string | null> {
    const path = parsed.getPathById(part, id)?.replace(/^\//, '') ?? ''
    const bytes = entries[path]
    if (bytes === undefined || signal.aborted) return null
    // The browser tells the bitmap formats apart by itself. The type that the document names could be SVG or HTML.
    if (!urls.has(path)) urls.set(path, URL.createObjectURL(new Blob([bytes.slice()], { type: 'image/png' })))
    return urls.get(path) ?? null
  }

  parsed.loadDocumentImage = (id, part) => loadPicture(id, part ?? parsed.documentPart)
  parsed.loadNumberingImage = (id) => loadPicture(id, parsed.numberingPart)
}

/** The renderer copies the document's values into CSS unchecked, so a document could call home when it is opened. */
export function withoutRequests(css: string): string {
  return (
    css
      // The renderer's own escapes are a tab and a no-break space. Others could spell "url".
      .replace(/\\(?!9|a0)/g, '')
      .replace(/url\((?!blob:)|(?:image-set|image|src)\(|@import/gi, 'none(')
  )
}
