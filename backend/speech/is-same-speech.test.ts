import { expect, test } from 'vitest'
import { isSameSpeech } from './is-same-speech'

test.each([
  ['um well write to the uh baker and er to the miller', 'Write to the baker and to the miller.', true],
  ['er kommt um acht und er geht um neun', 'Kommt acht und geht neun.', false],
  ['comprei um livro e um caderno com um lápis', 'Comprei livro e caderno com lápis.', false],
  ['also das ist halt ähm quasi der Garten', 'Das ist der Garten.', true],
])('may “%s” be shortened to “%s”? %s', (heard, written, isSame) => {
  expect(isSameSpeech(heard, written, true)).toBe(isSame)
})
