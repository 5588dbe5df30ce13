import { expect, test } from 'vitest'
import { sanitizeJsonAttachment, truncateAttachment } from './json-attachment'
import { DIAGNOSTIC_LOG_TRUNCATION_HEADER as HEADER, sliceReverseLogLinesUtf8 } from './log-tail'
import { sliceUtf8Prefix, sliceUtf8Tail } from './utf8-text'

test('a cut never splits a character', () => {
  expect([sliceUtf8Prefix('机器人', 7), sliceUtf8Tail('机器人', 7), sliceUtf8Prefix('a\ud800b', 9)]).toEqual([
    '机器',
    '器人',
    'ab',
  ])
})

test.each([
  { log: 'that fits', lines: ['a', 'b'], options: {}, tail: 'a\nb' },
  { log: 'whose start is missing', lines: ['a', 'b'], options: { earlierLinesOmitted: true }, tail: `${HEADER}\na\nb` },
  { log: 'that was cut before', lines: [HEADER, 'a'], options: {}, tail: `${HEADER}\na` },
  {
    log: 'that is too long',
    lines: ['x'.repeat(80), 'last', ''],
    options: { maxBytes: 80 },
    tail: `${HEADER}\nlast\n`,
  },
  { log: 'of one long line', lines: ['x'.repeat(90)], options: { maxBytes: 80 }, tail: `${HEADER}\nxxxxxxxx` },
  { log: 'without room', lines: ['x'.repeat(90)], options: { maxBytes: 7 }, tail: 'budget]' },
])('the tail of a log $log', ({ lines, options, tail }) => {
  expect(sliceReverseLogLinesUtf8(lines, options)).toBe(tail)
})

test('attachments stay within their budget', () => {
  expect(truncateAttachment('😀'.repeat(9), 23)).toBe('😀😀…[truncated]')
  expect(truncateAttachment('x'.repeat(20), 10)).toBe('…[trunca')
  expect(new TextEncoder().encode(truncateAttachment('x'.repeat(300 * 1024))).length).toBe(256 * 1024)
  expect(sanitizeJsonAttachment({ token: 'k3y' }, 'a.json', 22)).toEqual({
    filename: 'a.json',
    data: '{"token":"[REDACTED]"}',
  })
  expect(sanitizeJsonAttachment({ token: 'k3y' }, 'a.json', 21)).toBeNull()
})
