import { expect, test } from 'vitest'
import { polishText } from './polish-text'

test.each([
  ['um so i go', 'Um so I go.'],
  ['die Rosen, der Garten, ', 'Die Rosen, der Garten.'],
  ['il a obéi à son père', 'Il a obéi à son père.'],
  ['iPhone e i libri di Anna', 'iPhone e i libri di Anna.'],
  ['Er sagte: „Wir gehen.“', 'Er sagte: „Wir gehen.“'],
  ['I would like to-', 'I would like to-'],
  ['水車四點開始', '水車四點開始。'],
  ['コーヒー', 'コーヒー。'],
])('"%s"', (heard, polished) => {
  expect(polishText(heard)).toBe(polished)
})
