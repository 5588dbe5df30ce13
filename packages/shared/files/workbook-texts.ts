import { type CellObject, type ParsingOptions, read, SSF, type WorkBook } from '@e965/xlsx'

/** Dates in the computer's own form, which the file does not name. */
const DATE_FORMAT = 'yyyy-mm-dd'
const LITERAL_OR_DATE_DOT = /"[^"]*"|\\.|\[[^\]]*\]|(?<=[dmyh])\./gi
/** The digits that spreadsheet programs calculate with. */
const PRECISION = 15

const MARK_BETWEEN_DIGITS = /(?<=\d)[.,](?=\d)/g
/** As in a phone number's "00\.00\.00" */
const LITERAL_MARK = /\\[.,]|"[.,]"/

/**
 * Reads a workbook with the texts that a spreadsheet program shows in its cells. Its figures are written as in English,
 * or in another locale: where "1,250" is one and a quarter, 1250 guests are "1.250".
 */
export function readWorkbookTexts(bytes: Uint8Array, options: ParsingOptions = {}, locale = 'en'): WorkBook {
  const book = read(bytes, { ...options, type: 'array', dense: true, cellNF: true, dateNF: DATE_FORMAT })
  const [, group = ',', , decimal = '.'] = new Intl.NumberFormat(locale)
    .formatToParts(12_345.6)
    .map(({ value }) => value)
  const date1904 = book.Workbook?.WBProps?.date1904
  for (const sheet of Object.values(book.Sheets)) {
    for (const cell of (sheet['!data'] ?? []).flat()) {
      correctText(cell, { date1904, dateNF: DATE_FORMAT })
      writeMarks(cell, group, decimal)
    }
  }
  return book
}

/**
 * The library takes the first dot of "dd.mm.yyyy" for that of seconds, and gives up. And 5.50 times 0.19 is stored as a
 * little less than 1.045, which it shows as 1.04 where others show 1.05.
 */
function correctText(cell: CellObject | undefined, options: object): void {
  if (cell?.t !== 'n' || typeof cell.v !== 'number' || typeof cell.z !== 'string' || cell.z === 'General') return
  if (cell.w !== undefined && Number.isInteger(cell.v)) return
  const format = cell.z.replace(LITERAL_OR_DATE_DOT, (part) => (part === '.' ? '\\.' : part))
  const value = Number.isInteger(cell.v) ? cell.v : Number(cell.v.toPrecision(PRECISION)) * (1 + 4 * Number.EPSILON)
  try {
    cell.w = SSF.format(format, value, options)
  } catch {
    // It stays as it was read.
  }
}

function writeMarks(cell: CellObject | undefined, group: string, decimal: string): void {
  const format = String(cell?.z ?? '')
  if (cell?.t !== 'n' || SSF.is_date(format) || LITERAL_MARK.test(format)) return
  cell.w = cell.w?.replace(MARK_BETWEEN_DIGITS, (mark) => (mark === ',' ? group : decimal))
}
