import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { utils } from '@e965/xlsx'
import { strFromU8, unzipSync } from 'fflate'
import { fileKindOf } from '#shared/files/file-kind'
import { readWorkbookTexts } from '#shared/files/workbook-texts'
import { decodeText } from '#shared/text/decode-text'

const MAX_PLAIN_BYTES = 16 * 1024 ** 2
const MAX_UNPACKED_BYTES = 64 * 1024 ** 2
/** A zero in it tells that a file holds no text. Later ones can be damage, as in a log. */
const BEGINNING_LENGTH = 8000

/** The parts of a zipped document that hold its text, in reading order. */
const TEXT_PARTS = /^(?:word\/(?:document|footnotes)\.xml|ppt\/slides\/slide\d+\.xml|content\.xml|.*\.x?html?)$/

interface FileType {
  readonly name: string
  readonly mimeType: string
}

/** Returns null for a file without text, such as a picture or a scanned page. */
export async function readFileText(file: string, type: FileType, maxLength: number): Promise<string | null> {
  const text = await readText(file, type, maxLength)
  return text?.trim() ? text : null
}

async function readText(file: string, { name, mimeType }: FileType, maxLength: number): Promise<string | null> {
  const kind = fileKindOf(name, mimeType)
  const bytes = readFileSync(file)
  const isPlain = ['html', 'markdown', 'text'].includes(kind) || /\.(?:csv|tsv)$/i.test(name)
  if (kind === 'spreadsheet' && !isPlain) return readSheets(bytes).slice(0, maxLength)
  if (kind === 'pdf') return readPdf(bytes, maxLength)
  if (!isPlain && strFromU8(bytes.subarray(0, 2), true) === 'PK') return readArchive(bytes).slice(0, maxLength)
  if (!isPlain || bytes.length > MAX_PLAIN_BYTES) return null
  const text = decodeText(bytes)
  // Some types share their extension with another, as TypeScript does with a video.
  if (text.slice(0, BEGINNING_LENGTH).includes('\0')) return null
  return (kind === 'html' ? stripMarkup(text) : text).slice(0, maxLength)
}

/** No entry is unpacked to more than the size that it declares. */
function readArchive(bytes: Uint8Array): string {
  let total = 0
  const parts = unzipSync(bytes, {
    filter({ name, size, originalSize }) {
      if (!TEXT_PARTS.test(name)) return false
      total += Math.max(size, originalSize)
      return total <= MAX_UNPACKED_BYTES
    },
  })
  const byNumber = new Intl.Collator('en', { numeric: true })
  return Object.keys(parts)
    .sort(byNumber.compare)
    .map((name) => stripMarkup(strFromU8(parts[name] ?? new Uint8Array())))
    .join('\n\n')
}

const ENTITIES: Readonly<Record<string, string>> = { lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ', amp: '&' }

/** A row of a table in an office document, whose cells hold paragraphs. */
const TABLE_ROW = /<(\w+:(?:tr|table-row))\b[^>]*>[\s\S]*?<\/\1>/g
const PARAGRAPH_END = /<\/\w+:p>/g

function stripMarkup(markup: string): string {
  return markup
    .replace(/<(script|style)\b[\s\S]*?<\/\1\s*>|<!--[\s\S]*?-->/gi, '')
    .replace(TABLE_ROW, (row) => `${row.replace(PARAGRAPH_END, ' ')}\n`)
    .replace(/<\/(?:\w+:)?(?:p|h[1-6]|li|tr|si|div)\s*>|<(?:\w+:)?br\b[^>]*>/gi, '\n')
    .replace(/<(?:\w+:)?(?:tab|td)\b[^>]*>/gi, ' ')
    .replace(/<[^>]*>/g, '')
    .replace(/&(?:#(\d+)|(\w+));/g, (entity, code, word) =>
      code ? String.fromCodePoint(Math.min(Number(code), 0x10ffff)) : (ENTITIES[word] ?? entity),
    )
    .replace(/[^\S\n]+/g, ' ')
    .replace(/\s*\n\s*/g, '\n')
    .trim()
}

function readSheets(bytes: Uint8Array): string {
  const { SheetNames, Sheets } = readWorkbookTexts(bytes)
  return SheetNames.map((name) => `${name}\n${Sheets[name] ? utils.sheet_to_csv(Sheets[name]) : ''}`).join('\n\n')
}

function withResolvers() {
  let settle: unknown[] = []
  const promise = new Promise((...functions) => {
    settle = functions
  })
  return { promise, resolve: settle[0], reject: settle[1] }
}

async function readPdf(bytes: Uint8Array, maxLength: number): Promise<string> {
  // The library expects a newer Node than ours.
  if (!('withResolvers' in Promise)) Object.assign(Promise, { withResolvers })
  const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const library = path.dirname(createRequire(__filename).resolve('pdfjs-dist/package.json'))
  const document = await getDocument({
    data: new Uint8Array(bytes),
    cMapUrl: `${library}/cmaps/`,
    standardFontDataUrl: `${library}/standard_fonts/`,
    verbosity: VerbosityLevel.ERRORS,
  }).promise
  let text = ''
  for (let number = 1; number <= document.numPages && text.length < maxLength; number += 1) {
    const { items } = await (await document.getPage(number)).getTextContent()
    text += `${items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('')}\n\n`
  }
  return text.slice(0, maxLength)
}
