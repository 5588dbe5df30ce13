import { strFromU8, strToU8, type Unzipped } from 'fflate'

const SHEET_PART = /^xl\/worksheets\/[^/]+\.xml$/
const STRINGS_PART = 'xl/sharedStrings.xml'
const STRING_CELL = /\st=["']s["'][\s\S]*?<(?:\w+:)?v\b[^>]*>\s*(\d+)/g

/** Drops the later rows of each sheet, and the texts that only they use. The reader would spend seconds on both. */
export function trimWorkbook(parts: Unzipped, rowCount: number): Unzipped {
  const trimmed = { ...parts }
  let stringCount: number | undefined
  for (const [name, content] of Object.entries(parts)) {
    if (!SHEET_PART.test(name)) continue
    const xml = keepFirst(strFromU8(content), 'row', 'sheetData', rowCount)
    for (const [, index] of xml.matchAll(STRING_CELL)) stringCount = Math.max(stringCount ?? 0, Number(index) + 1)
    if (!xml.includes('\0')) trimmed[name] = strToU8(xml)
  }
  const strings = parts[STRINGS_PART]
  // A part in UTF-16 has zero bytes and is left as it is.
  if (strings !== undefined && stringCount !== undefined && !strings.includes(0)) {
    trimmed[STRINGS_PART] = strToU8(keepFirst(strFromU8(strings), 'si', 'sst', stringCount))
  }
  return trimmed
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
