import { expect, test } from 'vitest'
import { fileExtensionOf, fileKindOf } from './file-kind'
import { titleToFileName, toSafeFileName } from './safe-file-name'

test.each([
  ['Scan.PDF', 'text/plain', 'pdf', 'pdf'],
  ['notes.tar.gz', '', 'gz', 'archive'],
  ['.png', '', '', 'other'],
  ['v1.2/take', 'audio/x-caf', '', 'audio'],
  // A browser takes it for a video.
  ['main.ts', 'video/mp2t', 'ts', 'text'],
  ['table', 'text/csv; charset=utf-8', '', 'spreadsheet'],
])('%s of type "%s" has the extension "%s" and is %s', (name, mimeType, extension, kind) => {
  expect([fileExtensionOf(name), fileKindOf(name, mimeType)]).toEqual([extension, kind])
})

test.each([
  ['../../etc\\pass:wd?/', 'pass_wd_'],
  [' a\u0000b.txt ', 'ab.txt'],
  ['x/.\n.', 'fallback'],
  ['', 'fallback'],
])('%j is saved as %s', (name, safe) => {
  expect(toSafeFileName(name, 'fallback')).toBe(safe)
})

test('a title keeps what stands before its slash, and as much as a file system has room for', () => {
  expect(titleToFileName('Review 12/26', 'fallback')).toBe('Review 12_26')
  const long = '議'.repeat(300)
  for (const name of [titleToFileName(long, 'fallback'), titleToFileName(' ', long)]) {
    expect(new TextEncoder().encode(name).length).toSatisfy((bytes: number) => bytes > 100 && bytes < 250)
  }
})
