import { expect, test } from 'vitest'
import { markdownToPlainText } from './read-memo'

test.each([
  ['## a\n\nb **c**  \nd $e$\n\n---', 'a\n\nb c\nd $e$\n\n---'],
  [
    '- a\n- b\n  1. c\n  2. d\n\n3. e\n4. f\n\n- [x] g\n- [ ] h',
    '- a\n- b\n  1. c\n  2. d\n\n3. e\n4. f\n\n[x] g\n[ ] h',
  ],
  ['| a | b |\n| --- | --- |\n| c |  |\n\n> f\n>\n> g', 'a\tb\nc\t\n\nf\ng'],
  ['- just words', 'just words'],
  ['30~~14~~ days ~~in **all** $n$~~', '30~~14~~ days ~~in all $n$~~'],
])('copies %j as plain text', (markdown, text) => {
  expect(markdownToPlainText(markdown)).toBe(text)
})
