import { expect, test } from 'vitest'
import { polishText } from './polish-text'

test.each([
  ['none', ' um so i go ', ' um so i go '],
  ['basic', 'um so i go', 'Um so I go.'],
  ['deep', 'um so, uh, i take the umbrella, you know, and go!', 'So, I take the umbrella, and go!'],
  ['deep', 'do you know what i mean', 'Do you know what I mean.'],
  ['deep', 'er kommt um acht', 'Er kommt um acht.'],
  ['deep', 'um state of the art zu sein', 'Um state of the art zu sein.'],
  ['deep', 'comprei um livro', 'Comprei um livro.'],
  ['deep', 'uh hmm', ''],
  ['deep', 'We are late, um. Sorry', 'We are late. Sorry.'],
  ['basic', 'die Rosen, der Garten, ', 'Die Rosen, der Garten.'],
  ['basic', 'il a obéi à son père', 'Il a obéi à son père.'],
  ['basic', 'iPhone e i libri di Anna', 'iPhone e i libri di Anna.'],
  ['basic', 'Er sagte: „Wir gehen.“', 'Er sagte: „Wir gehen.“'],
  ['basic', 'I would like to-', 'I would like to-'],
  ['basic', '水車四點開始', '水車四點開始。'],
  ['basic', 'コーヒー', 'コーヒー。'],
] as const)('%s: "%s"', (level, heard, polished) => {
  expect(polishText(heard, level)).toBe(polished)
})
