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

test.each([
  ['please take one tablet of 20 mg at 830', 'Please take one tablet of 20 mg at 8:30.', true],
  ['please take 1 tablet of 20mg in the morning', 'Please take one tablet of 20 mg in the morning.', true],
  ['please take one tablet of 20 mg in the morning', 'Please take one tablet of 200 mg in the morning.', false],
  ['please take one tablet of 20mg in the morning', 'Please take one tablet of 200 mg in the morning.', false],
  ['take a tablet of 20 milligrams at eight and at noon', 'Take a tablet of 200 mg at eight and at noon.', false],
  ['the dose is 2.5 mg from monday on', 'The dose is 25 mg from Monday on.', false],
  ['we sold 2000 tickets from 8.30 on', 'We sold 2,000 tickets from 8:30 on.', true],
  ['on june 21 we open at 9 and close at 9pm', 'On June 21st we open at 09:00 and close at 9:00 p.m.', true],
  [
    'it costs 3 euros 50 for one of us and more for the others',
    'It costs 3.50 euros for one of us and more for the others.',
    true,
  ],
  ['we play the twenty 26 season with four new players', 'We play the 2026 season with four new players.', true],
  ['he has taken warfare in since march', 'He has taken warfarin since March.', true],
  ['he has not taken warfare in since march', 'He has taken warfarin since March.', false],
])('may “%s” be corrected to “%s”? %s', (heard, written, isSame) => {
  expect(isSameSpeech(heard, written, false, ['Warfarin'])).toBe(isSame)
})
