import { type CellObject, read, utils, type WorkBook, type WorkSheet } from '@e965/xlsx'
import { zipSync } from 'fflate'
import { readWorkbookTexts } from '#shared/files/workbook-texts'
import { decodeText } from '#shared/text/decode-text'
import { isCompoundFile, unpackOfficeArchive } from '../archive/office-archive'
import { fileExtensionOfUrl, isDelimitedTextUrl, nameSeparator } from './delimited-text'
import { buildMergeLayout, cellKey, clipMerges, type MergeLayout, splitMerges } from './merge-layout'
import { trimWorkbook } from './trim-workbook'

const MAX_ROWS = 1000
const MAX_COLUMNS = 80
const MAX_CELL_CHARACTERS = 2000
const MAX_SHEETS = 100
/** For all sheets together. Once the cells are used up, a sheet shows only its first rows. */
const WORKBOOK_BUDGET = { cells: 300_000, characters: 3_000_000 }
const MIN_ROWS = 20
const SHORT_CELL_CHARACTERS = 40
const XML_LIMITS = { bytes: 128 * 1024 * 1024 }
const CELLS_PER_BLOCK = 1500
const CHARACTERS_PER_BLOCK = 50_000
const BLOCKS_PER_MERGE = 4
const COLUMN_WIDTH_PX = { min: 64, max: 280, character: 7, padding: 20 }

type Budget = Record<keyof typeof WORKBOOK_BUDGET, number>

export interface SheetCell {
  readonly column: number
  readonly text: string
  readonly isNumeric: boolean
  readonly rowSpan?: number
  readonly colSpan?: number
}

export interface SheetRow {
  readonly number: number
  /** Without the cells that a merge covers. */
  readonly cells: readonly SheetCell[]
}

export interface Sheet {
  readonly name: string
  readonly columns: readonly { readonly label: string; readonly width: number }[]
  /** Runs of rows that are small enough to draw at once. No merge crosses from one to the next. */
  readonly blocks: readonly (readonly SheetRow[])[]
  readonly isCut: boolean
  /** Whether the workbook has any charts. */
  readonly hasCharts: boolean
  /** Whether some cells of the workbook show their formula, since it has no result yet. */
  readonly hasOpenFormulas: boolean
}

/** The visible sheets of a workbook or a delimited text, as far as they are drawn. */
export function readSheets(bytes: Uint8Array, url: string, locale?: string): Sheet[] {
  const { SheetNames, Sheets, Workbook, hasCharts = false, hasOpenFormulas = false } = readWorkbook(bytes, url, locale)
  const names = new Set(SheetNames.filter((_, index) => !Workbook?.Sheets?.[index]?.Hidden))
  const budget = { ...WORKBOOK_BUDGET }
  const sheets = [...names].slice(0, MAX_SHEETS).flatMap((name) => {
    const sheet = Sheets[name]
    return sheet === undefined ? [] : { ...toSheet(name, sheet, budget), hasCharts, hasOpenFormulas }
  })
  if (sheets.length === 0) throw new Error('The workbook has no readable sheet')
  return names.size > MAX_SHEETS ? sheets.map((sheet) => ({ ...sheet, isCut: true })) : sheets
}

type ReadWorkbook = WorkBook & Partial<Pick<Sheet, 'hasCharts' | 'hasOpenFormulas'>>

function readWorkbook(bytes: Uint8Array, url: string, locale?: string): ReadWorkbook {
  // One more row tells whether the sheet goes on.
  const options = { sheetRows: MAX_ROWS + 1, cellHTML: false, cellFormula: false }
  if (isDelimitedTextUrl(url)) {
    // The first line also keeps a text that starts with "<" from being read as HTML.
    return read(nameSeparator(decodeText(bytes)), { ...options, dense: true, type: 'string' })
  }
  // The reader guesses among many formats, down to plain text. It gets only the old binary one and a checked archive.
  const isBinary = fileExtensionOfUrl(url) !== 'xlsx' && isCompoundFile(bytes)
  if (isBinary) return readWorkbookTexts(bytes, options, locale)
  const { parts, hasOpenFormulas } = trimWorkbook(unpackOfficeArchive(bytes, XML_LIMITS), options.sheetRows)
  const hasCharts = Object.keys(parts).some((name) => name.startsWith('xl/charts/'))
  return { ...readWorkbookTexts(zipSync(parts, { level: 0 }), options, locale), hasCharts, hasOpenFormulas }
}

function toSheet(name: string, sheet: WorkSheet, budget: Budget): Omit<Sheet, 'hasCharts' | 'hasOpenFormulas'> {
  if (sheet['!ref'] === undefined) return { name, columns: [], blocks: [], isCut: false }
  const { e: end } = utils.decode_range(sheet['!ref'])
  const columnCount = Math.min(end.c + 1, MAX_COLUMNS)
  const rowCount = Math.min(end.r + 1, MAX_ROWS, Math.max(MIN_ROWS, Math.floor(budget.cells / columnCount)))
  budget.cells -= rowCount * columnCount
  const rowsPerBlock = Math.ceil(CELLS_PER_BLOCK / (columnCount + 4))
  const merges = clipMerges(sheet['!merges'] ?? [], rowCount - 1, columnCount - 1)
  const layout = buildMergeLayout(splitMerges(merges, rowsPerBlock * BLOCKS_PER_MERGE))
  const rows = Array.from({ length: rowCount }, (_, row) =>
    toRow(sheet['!data']?.[row] ?? [], row, { columnCount, layout, budget }),
  )
  return {
    name,
    columns: measureColumns(rows, columnCount).map((width, column) => ({ label: utils.encode_col(column), width })),
    blocks: splitIntoBlocks(rows, rowsPerBlock),
    isCut: end.r >= rowCount || end.c >= MAX_COLUMNS || budget.characters <= 0,
  }
}

function toRow(
  source: readonly (CellObject | undefined)[],
  row: number,
  { columnCount, layout, budget }: { columnCount: number; layout: MergeLayout; budget: Budget },
): SheetRow {
  const cells: SheetCell[] = []
  for (let column = 0; column < columnCount; column += 1) {
    const key = cellKey(row, column)
    if (layout.covered.has(key)) continue
    const cell = source[column]
    const maxLength = budget.characters > 0 ? MAX_CELL_CHARACTERS : SHORT_CELL_CHARACTERS
    const text = cell === undefined ? '' : utils.format_cell(cell).slice(0, maxLength)
    budget.characters -= text.length
    cells.push({ column, text, isNumeric: cell?.t === 'n' || cell?.t === 'd', ...layout.spans.get(key) })
  }
  return { number: row + 1, cells }
}

function measureColumns(rows: readonly SheetRow[], columnCount: number): number[] {
  const { min, max, character, padding } = COLUMN_WIDTH_PX
  const widths = Array.from({ length: columnCount }, () => min)
  for (const { column, text, colSpan = 1 } of rows.flatMap(({ cells }) => cells)) {
    // East Asian characters are twice as wide.
    const length = text.length + (text.match(/[\u2e80-\uffef]/g)?.length ?? 0)
    if (colSpan === 1) widths[column] = Math.min(max, Math.max(widths[column] ?? min, length * character + padding))
  }
  return widths
}

function splitIntoBlocks(rows: readonly SheetRow[], rowsPerBlock: number): SheetRow[][] {
  const blocks: SheetRow[][] = []
  let lastMergedRow = 0
  let characters = 0
  for (const row of rows) {
    const block = blocks.at(-1)
    const hasRoom = (block?.length ?? 0) < rowsPerBlock && characters < CHARACTERS_PER_BLOCK
    if (block !== undefined && (hasRoom || row.number <= lastMergedRow)) block.push(row)
    else {
      blocks.push([row])
      characters = 0
    }
    for (const { rowSpan = 1, text } of row.cells) {
      lastMergedRow = Math.max(lastMergedRow, row.number + rowSpan - 1)
      characters += text.length
    }
  }
  return blocks
}
