import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { unpackOfficeArchive } from './office-archive'

function unpack(parts: Record<string, string>): string[] {
  const archive = zipSync(Object.fromEntries(Object.entries(parts).map(([name, text]) => [name, strToU8(text)])))
  return Object.keys(unpackOfficeArchive(archive, { bytes: 10_000, tags: 100 }))
}

test.each([
  ['too many bytes', `<a>${'x'.repeat(10_000)}</a>`],
  ['too many elements', `<a>${'<b/>'.repeat(100)}</a>`],
  ['a document type', '<?xml version="1.0"?><!DOCTYPE a [<!ENTITY b "c">]><a/>'],
  ['a document type behind padding', `<!-- <a> ${' '.repeat(5000)} --><!DOCTYPE a><a/>`],
])('refuses a part with %s', (_, xml) => {
  expect(() => unpack({ 'word/document.xml': xml })).toThrow(/^The archive/)
})

test('leaves out XML that hides under another name', () => {
  const parts = {
    'a.xml': '\ufeff<?xml version="1.0"?>\n<!-- made by hand --><a/>',
    'empty.xml': '',
    'picture.gif': 'GIF89a',
    'document.bin': '\ufeff <a/>',
    'padded.png': `${' '.repeat(5000)}<a/>`,
  }
  expect(unpack(parts)).toEqual(['a.xml', 'empty.xml', 'picture.gif'])
})
