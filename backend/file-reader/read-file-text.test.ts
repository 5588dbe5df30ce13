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
  expect(await readFileText(file, name, 1000)).toBe('Port Range\nWismar 0.2 m')
})

test('reads a text in an old encoding as its preview does', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-reader-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = path.join(folder, 'minutes.txt')
  // "会議の予算" in Shift_JIS
  writeFileSync(file, Buffer.from('89ef8b6382cc975c8e5a', 'hex'))
  expect(await readFileText(file, 'minutes.txt', 1000)).toBe('会議の予算')
})
