import { expect, test } from 'vitest'
import { removeCitations } from '#shared/text/citations'
import { linkCitations } from '../reply/link-citations'
import { brandOf, sourceTargetOf } from './source-view'

test.each([
  [{ sourceType: 'web', url: 'javascript:alert(1)' }, undefined],
  [{ sourceType: 'web', url: 'file:///etc/passwd' }, undefined],
  [
    { sourceType: 'web', url: 'https://a.example/' },
    { kind: 'web', href: 'https://a.example/' },
  ],
  [
    { sourceType: 'chat', noteId: 'n', sessionId: 's' },
    { kind: 'note', id: 'n' },
  ],
  [
    { sourceType: 'chat', url: 'https://app.example/ai/s-1?x' },
    { kind: 'chat', id: 's-1' },
  ],
  [{ sourceType: 'note', noteId: ' ' }, undefined],
] as const)('%j opens %j', (source, target) => {
  expect(sourceTargetOf({ uuid: '', index: 1, title: '', ...source })).toEqual(target)
})

test('a pill names the site without its subdomain and ending', () => {
  expect(['https://www.mill.org/a', 'https://news.mill.co.uk', 'http://10.0.0.1'].map(brandOf)).toEqual([
    'mill',
    'mill',
    '10.0.0.1',
  ])
})

test('only markers of known sources outside code, formulas and links become citations', () => {
  const untouched = '`a[1]` $x[1]$ [1](https://a.example) [3] [1, 3]\n```\nb[2]'
  expect(linkCitations(`Yes![1, 2] ${untouched}`, [{ index: 1 }, { index: 2 }])).toBe(
    `Yes!\u200a[1,2](#cite:1,2) ${untouched}`,
  )
  expect(removeCitations(`So [1]. Yes![1][2] ${untouched}`, [{ index: 1 }, { index: 2 }])).toBe(`So. Yes! ${untouched}`)
})
