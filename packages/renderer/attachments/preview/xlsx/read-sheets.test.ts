import { utils, write } from '@e965/xlsx'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { fileExtensionOfUrl } from './delimited-text'
import { readSheets, type Sheet } from './read-sheets'
import { trimWorkbook } from './trim-workbook'

const textsOf = (sheet?: Sheet) => sheet?.blocks.flat().map(({ cells }) => cells.map(({ text }) => text))

test.each([
  ['https://files.example/report.CSV?download=1', 'csv'],
  ['/data.tsv#x', 'tsv'],
  ['https://files.example/v1.2/book', ''],
  ['http://[broken/book.xlsx?a=b', 'xlsx'],
])('the extension of %s is "%s"', (url, extension) => {
  expect(fileExtensionOfUrl(url)).toBe(extension)
})

test.each([
  ['UTF-8 with a mark', 'a.csv', [0xef, 0xbb, 0xbf, ...Buffer.from('ʤ,b')], ['ʤ', 'b']],
  ['UTF-16, little-endian', 'a.csv', [0xff, 0xfe, ...Buffer.from('ʤ,b', 'utf16le')], ['ʤ', 'b']],
  ['UTF-16, big-endian', 'a.csv', [0xfe, 0xff, ...Buffer.from('ʤ,b', 'utf16le').swap16()], ['ʤ', 'b']],
  ['GBK', 'a.csv', [0xd6, 0xd0, 0xb9, 0xfa], ['中国']],
  ['commas in a TSV', 'a.tsv', [...Buffer.from('a,b,c\td')], ['a,b,c', 'd']],
  ['text that looks like HTML', 'a.csv', [...Buffer.from('<table>,007')], ['<table>', '007']],
])('reads %s', (_, url, bytes, row) => {
  expect(textsOf(readSheets(Uint8Array.from(bytes), url)[0])).toEqual([row])
})

test.each([
  {
    locale: 'en',
    shown: [
      [5.5 * 0.19, '#,##0.00 "Mrd. €"', '1.05 Mrd. €'],
      [-1.005, '0.00', '-1.01'],
      [0.25, '# ?/?', ' 1/4'],
      [46_032.5, 'dd.mm.yyyy hh:mm', '10.01.2026 12:00'],
      [46_032, 'd. mmmm yyyy', '10. January 2026'],
      [46_032, 'm/d/yy', '2026-01-10'],
    ],
  },
  {
    locale: 'es',
    shown: [
      [1250, '#,##0', '1.250'],
      [12_375.5, '#,##0.00 "M. €"', '12.375,50 M. €'],
      [12.5, 'General', '12,5'],
      [46_032, 'dd.mm.yyyy', '10.01.2026'],
      [601_234, '00\\.00\\.00', '60.12.34'],
    ],
  },
] as const)('shows figures and dates as spreadsheet programs do: $locale', ({ locale, shown }) => {
  const sheet = utils.aoa_to_sheet([shown.map(([value]) => value)])
  shown.forEach(([, format], column) => {
    sheet[utils.encode_cell({ r: 0, c: column })].z = format
  })
  const book = write(utils.book_new(sheet), { type: 'buffer', bookType: 'xlsx' })
  expect(textsOf(readSheets(book, 'a.xlsx', locale)[0])).toEqual([shown.map(([, , text]) => text)])
})

test('cuts a long sheet and its merges, and keeps every text of a later sheet', () => {
  const long = utils.aoa_to_sheet(Array.from({ length: 1200 }, (_, row) => [`Row ${row + 1}`, row]))
  long['!merges'] = ['A249:A253', 'B999:ZZ1006', 'CH1:CI2'].map(utils.decode_range)
  const book = utils.book_new(long, 'Long')
  utils.book_append_sheet(book, utils.aoa_to_sheet([['Last text']]), 'Short')
  const [first, second] = readSheets(write(book, { type: 'buffer', bookType: 'xlsx', bookSST: true }), 'a.xlsx')

  expect([first?.isCut, second?.isCut, textsOf(second)]).toEqual([true, false, [['Last text']]])
  expect(textsOf(first)?.slice(998)).toEqual([['Row 999', '998'], ['Row 1000']])
  expect(first?.blocks.flat()[998]?.cells[1]).toMatchObject({ rowSpan: 2, colSpan: 1 })
  expect(first?.blocks[0]?.at(-1)?.number).toBe(253)
})

test('a formula without a result is shown itself', () => {
  const parts = unzipSync(write(utils.book_new(utils.aoa_to_sheet([[1]])), { type: 'buffer', bookType: 'xlsx' }))
  const cells = [
    '<c r="A1" s="0"><f>SUM(B1:C1)&amp;"!"</f><v></v></c>',
    '<c r="B1"><f>2*2</f><v>4</v></c>',
    '<c r="C1" t="str"><f>""</f><v></v></c>',
    '<c r="D1"><f>NOW()</f></c>',
  ]
  const sheet = strFromU8(parts['xl/worksheets/sheet1.xml'] ?? new Uint8Array())
  const xml = sheet.replace(/<c r="A1".*?<\/c>/, cells.join('')).replace('ref="A1"', 'ref="A1:D1"')
  const [read] = readSheets(zipSync({ ...parts, 'xl/worksheets/sheet1.xml': strToU8(xml) }), 'a.xlsx')
  expect([read?.hasOpenFormulas, textsOf(read)]).toEqual([true, [['=SUM(B1:C1)&"!"', '4', '', '=NOW()']]])
})

test('a small workbook cannot ask for millions of cells, nor for all rows at once', () => {
  const book = utils.book_new()
  for (let index = 0; index < 30; index += 1) utils.book_append_sheet(book, utils.aoa_to_sheet([['x']]))
  const parts = unzipSync(write(book, { type: 'buffer', bookType: 'xlsx' }))
  const ending = `<row r="1000"><c r="CB1000"><v>1</v></c></row></sheetData>
    <mergeCells><mergeCell ref="A1:A1000"/></mergeCells>`
  for (const [name, xml] of Object.entries(parts)) {
    parts[name] = strToU8(strFromU8(xml).replace('</sheetData>', ending).replace('ref="A1"', 'ref="A1:CB1000"'))
  }
  const sheets = readSheets(zipSync(parts), 'a.xlsx')
  expect([sheets[0], sheets[29]].map((sheet) => [sheet?.blocks.flat().length, sheet?.isCut])).toEqual([
    [1000, false],
    [20, true],
  ])
  expect(Math.max(...sheets.flatMap(({ blocks }) => blocks.map(({ length }) => length)))).toBe(72)
})

test('tells a workbook with charts from one without', () => {
  const book: Uint8Array = write(utils.book_new(utils.aoa_to_sheet([['Tide']])), { type: 'buffer', bookType: 'xlsx' })
  const charted = zipSync({ ...unzipSync(book), 'xl/charts/chart1.xml': strToU8('<chartSpace/>') })
  expect([book, charted].map((bytes) => readSheets(bytes, 'a.xlsx')[0]?.hasCharts)).toEqual([false, true])
})

test('reads the old binary format', () => {
  const book = utils.book_new(utils.aoa_to_sheet([['Tide']]), 'Old')
  expect(textsOf(readSheets(write(book, { type: 'buffer', bookType: 'xls' }), 'a.xls')[0])).toEqual([['Tide']])
})

test('takes the links out of a sheet before the reader makes a cell for every address in their range', () => {
  const sheet = strToU8('<sheetData/><x:hyperlink ref="A1:XFD1048576"/>')
  const { parts } = trimWorkbook({ 'xl/elsewhere.xml': sheet, 'content.xml': sheet }, 1)
  expect(Object.values(parts).map((xml) => strFromU8(xml))).toEqual(['<sheetData/><x:unused ref="A1:XFD1048576"/>'])
})

test.each([
  ['text in place of a workbook', strToU8('a,b'), /zip/],
  ['declared entities', zipSync({ 'xl/workbook.xml': strToU8('<!DOCTYPE a [<!ENTITY b "c">]><a/>') }), /document type/],
])('refuses %s', (_, bytes, reason) => {
  expect(() => readSheets(bytes, 'a.xlsx')).toThrow(reason)
})
