import { strToU8, type Unzipped } from 'fflate'
import { decodeText } from '#shared/text/decode-text'

/** Other parts would make the reader take the archive for another format, in which one tag can stand for any number of cells. */
const WORKBOOK_PART = /^(?:\[Content_Types\]\.xml|(?:xl|_rels|docProps)[/\\].*\.(?:xml|rels))$/i
/** The reader makes a cell for every address in a link's range, which can be the whole sheet. No link is shown. */
const LINK_TAG = /<(\w+:)?hyperlink /g
const SHEET_DATA = /<(?:\w+:)?sheetData\b/
const STRINGS_PART = 'xl/sharedStrings.xml'
const STRING_CELL = /\st=["']s["'][\s\S]*?<(?:\w+:)?v\b[^>]*>\s*(\d+)/g

/** A cell whose result nobody has calculated yet. A text that is empty has its type. */
const OPEN_FORMULA = /<c\b((?:(?!\st=)[^<>])*)>\s*<f\b[^<>]*>([^<]+)<\/f>\s*(?:<v\s*\/>|<v><\/v>)?\s*<\/c>/g

interface TrimmedWorkbook {
  readonly parts: Unzipped
  readonly hasOpenFormulas: boolean
}

/**
 * Drops pictures, the later rows of each sheet and the texts that only they use. The reader would spend seconds on them.
 * A formula without a result becomes its cell's text.
 */
export function trimWorkbook(parts: Unzipped, rowCount: number): TrimmedWorkbook {
  const trimmed = Object.fromEntries(Object.entries(parts).filter(([name]) => WORKBOOK_PART.test(name)))
  let stringCount: number | undefined
  let hasOpenFormulas = false
  for (const [name, content] of Object.entries(trimmed)) {
    const whole = decodeText(content)
    if (!SHEET_DATA.test(whole) && !whole.includes('hyperlink ')) continue
    const xml = keepFirst(whole, 'row', 'sheetData', rowCount).replace(LINK_TAG, '<$1unused ')
    for (const [, index] of xml.matchAll(STRING_CELL)) stringCount = Math.max(stringCount ?? 0, Number(index) + 1)
    const shown = xml.replace(OPEN_FORMULA, '<c$1 t="str"><v>=$2</v></c>')
    hasOpenFormulas ||= shown !== xml
    trimmed[name] = strToU8(shown)
  }
  const strings = parts[STRINGS_PART]
  if (strings !== undefined && stringCount !== undefined) {
    trimmed[STRINGS_PART] = strToU8(keepFirst(decodeText(strings), 'si', 'sst', stringCount))
  }
  return { parts: trimmed, hasOpenFormulas }
}

function keepFirst(xml: string, element: string, parent: string, count: number): string {
  const endTag = new RegExp(`</(\\w+:)?${element}>`, 'g')
  let match: RegExpExecArray | null = null
  for (let seen = 0; seen < count; seen += 1) {
    match = endTag.exec(xml)
    if (match === null) return xml
  }
  const parentEnd = xml.lastIndexOf(`</${match?.[1] ?? ''}${parent}>`)
  return parentEnd < endTag.lastIndex ? xml : xml.slice(0, endTag.lastIndex) + xml.slice(parentEnd)
}
