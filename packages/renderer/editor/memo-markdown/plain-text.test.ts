/*
 * Pins down what formatted text becomes when it is copied without formatting: list markers,
 * indents and dollar signs stay, while heading signs, bold marks and quote signs go.
 */
import { expect, test } from 'vitest'
import { createNode, type MemoNode } from './memo-document'
import { toPlainText } from './plain-text'
import { markdownToPlainText } from './read-memo'

test.each([
  ['## a\n\nb **c**  \nd $e$\n\n---', 'a\n\nb c\nd $e$\n\n---'],
  [
    '- a\n- b\n  1. c\n  2. d\n\n3. e\n4. f\n\n- [x] g\n  - [ ] h',
    '- a\n- b\n  1. c\n  2. d\n\n3. e\n4. f\n\n- [x] g\n  - [ ] h',
  ],
  ['| a | b |\n| --- | --- |\n| c |  |\n\n> f\n>\n> g', 'a\tb\nc\t\n\nf\ng'],
  ['rm a \\\\\n\n&#32;--dry-run\n\nb', 'rm a \\\n --dry-run\n\nb'],
  ['- just words', 'just words'],
  ['- a\n  - b', '- a\n  - b'],
  ['30~~14~~ days ~~in **all** $n$~~', '30~~14~~ days ~~in all $n$~~'],
])('copies %j as plain text', (markdown, text) => {
  expect(markdownToPlainText(markdown)).toBe(text)
})

// The nodes are built by hand because the markdown reader cannot give this shape: it puts a
// paragraph first in each item, while here the outer item holds nothing but a list.
test('copies points from within another point as a list of their own', () => {
  const listOf = (...items: MemoNode[]) =>
    createNode(
      'bulletList',
      items.map((item) => createNode('listItem', [item])),
    )
  const points = ['a', 'b'].map((text) => createNode('paragraph', [{ type: 'text', text }]))
  expect(toPlainText([listOf(listOf(...points))])).toBe('- a\n- b')
})
