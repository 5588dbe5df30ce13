import { type CellObject, read, utils, type WorkBook, type WorkSheet } from '@e965/xlsx'
import { zipSync } from 'fflate'
import { unpackOfficeArchive } from '../archive/office-archive'
import { decodeTextBytes, delimiterForUrl, fileExtensionOfUrl } from './delimited-text'
import { buildMergeLayout, cellKey, clipMerges, type MergeLayout } from './merge-layout'
import { trimWorkbook } from './trim-workbook'

const MAX_ROWS = 1000
const MAX_COLUMNS = 80
const MAX_CELL_CHARACTERS = 2000
const MAX_XML_BYTES = 128 * 1024 * 1024
const CELLS_PER_BLOCK = 1500
const COLUMN_WIDTH_PX = { min: 64, max: 280, character: 7, padding: 20 }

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
}

/** The visible sheets of a workbook or a delimited text, as far as they are drawn. */
export function readSheets(bytes: Uint8Array, url: string): Sheet[] {
  const { SheetNames, Sheets, Workbook } = readWorkbook(bytes, url)
  const sheets = SheetNames.flatMap((name, index) => {
    const sheet = Sheets[name]
    return sheet === undefined || Workbook?.Sheets?.[index]?.Hidden ? [] : toSheet(name, sheet)
  })
  if (sheets.length === 0) throw new Error('The workbook has no readable sheet')
  return sheets
}

function readWorkbook(bytes: Uint8Array, url: string): WorkBook {
  // One more row tells whether the sheet goes on.
  const options = { sheetRows: MAX_ROWS + 1, dense: true, cellHTML: false, cellFormula: false, dateNF: 'yyyy-mm-dd' }
  const delimiter = delimiterForUrl(url)
  if (delimiter !== undefined) {
    // The first line names the separator, and keeps a text that starts with "<" from being read as HTML.
    return read(`sep=${delimiter}\n${decodeTextBytes(bytes)}`, { ...options, type: 'string', dateNF: undefined })
  }
  // The reader takes bytes that it does not recognise for text, so a damaged workbook must not reach it.
  const isArchive = fileExtensionOfUrl(url) === 'xlsx' || (bytes[0] === 0x50 && bytes[1] === 0x4b)
  const parts = isArchive ? trimWorkbook(unpackOfficeArchive(bytes, MAX_XML_BYTES), options.sheetRows) : null
  return read(parts === null ? bytes : zipSync(parts, { level: 0 }), { ...options, type: 'array' })
}

function toSheet(name: string, sheet: WorkSheet): Sheet {
  if (sheet['!ref'] === undefined) return { name, columns: [], blocks: [], isCut: false }
  const { e: end } = utils.decode_range(sheet['!ref'])
  const [rowCount, columnCount] = [Math.min(end.r + 1, MAX_ROWS), Math.min(end.c + 1, MAX_COLUMNS)]
  const layout = buildMergeLayout(clipMerges(sheet['!merges'] ?? [], rowCount - 1, columnCount - 1))
  const rows = Array.from({ length: rowCount }, (_, row) =>
    toRow(sheet['!data']?.[row] ?? [], row, columnCount, layout),
  )
  return {
    name,
    columns: measureColumns(rows, columnCount).map((width, column) => ({ label: utils.encode_col(column), width })),
    blocks: splitIntoBlocks(rows, Math.ceil(CELLS_PER_BLOCK / (columnCount + 4))),
    isCut: end.r >= MAX_ROWS || end.c >= MAX_COLUMNS,
  }
}

function toRow(
  source: readonly (CellObject | undefined)[],
  row: number,
  columnCount: number,
  layout: MergeLayout,
): SheetRow {
  const cells: SheetCell[] = []
  for (let column = 0; column < columnCount; column += 1) {
    const key = cellKey(row, column)
    if (layout.covered.has(key)) continue
    const cell = source[column]
    const text = cell === undefined ? '' : utils.format_cell(cell).slice(0, MAX_CELL_CHARACTERS)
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
  for (const row of rows) {
    const block = blocks.at(-1)
    if (block !== undefined && (block.length < rowsPerBlock || row.number <= lastMergedRow)) block.push(row)
    else blocks.push([row])
    for (const { rowSpan = 1 } of row.cells) lastMergedRow = Math.max(lastMergedRow, row.number + rowSpan - 1)
  }
  return blocks
}
