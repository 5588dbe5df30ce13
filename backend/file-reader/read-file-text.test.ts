import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { expect, onTestFinished, test } from 'vitest'
import { readFileText } from './read-file-text'

const row = (name: string, cells: string[]) => `<${name}>${cells.join('')}</${name}>`
const inText = (text: string) => `<w:tc><w:tcPr/><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`
const onSlide = (text: string) => `<a:tc><a:txBody><a:p><a:r><a:t>${text}</a:t></a:r></a:p></a:txBody><a:tcPr/></a:tc>`

test.each([
  [
    'range.docx',
    'word/document.xml',
    row('w:tr', ['Port', 'Range'].map(inText)) + row('w:tr', ['Wismar', '0.2 m'].map(inText)),
  ],
  [
    'range.pptx',
    'ppt/slides/slide1.xml',
    row('a:tr', ['Port', 'Range'].map(onSlide)) + row('a:tr', ['Wismar', '0.2 m'].map(onSlide)),
  ],
])('reads each row of a table in %s as one line', async (name, part, table) => {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-reader-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = path.join(folder, name)
  writeFileSync(file, zipSync({ [part]: strToU8(`<p:x>${table}</p:x>`) }))
  expect(await readFileText(file, { name, mimeType: '' }, 1000)).toBe('Port Range\nWismar 0.2 m')
})

// What a scanner makes, without the picture.
const BLANK_PAGE = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 99 99]>> endobj
trailer <</Root 1 0 R>>`

test.each([
  // "会議の予算" in Shift_JIS, which is read as its preview does.
  ['minutes.txt', '', Buffer.from('89ef8b6382cc975c8e5a', 'hex'), '会議の予算'],
  ['cars.txt', '', 'PKW', 'PKW'],
  ['talk.vtt', '', 'WEBVTT', 'WEBVTT'],
  ['Makefile', 'text/x-makefile', 'all:', 'all:'],
  ['scan.pdf', '', BLANK_PAGE, null],
  ['empty.md', '', '\n', null],
  // A video, not TypeScript.
  ['clip.ts', '', Buffer.from('474011100042f0250001c10000ff', 'hex'), null],
])('reads all that has a text, as its preview does: %s', async (name, mimeType, content, text) => {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-reader-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = path.join(folder, name)
  writeFileSync(file, content)
  expect(await readFileText(file, { name, mimeType }, 1000)).toBe(text)
})
