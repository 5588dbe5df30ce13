import { expect, test } from 'vitest'
import { polishText } from './polish-text'

test.each([
  ['none', ' um so i go ', ' um so i go '],
  ['basic', 'um so i go', 'Um so I go.'],
  ['deep', 'um so, uh, i umbrella you know go!', 'So, I umbrella go!'],
  ['deep', 'uh um', ''],
  ['deep', 'We are late, um. Sorry', 'We are late. Sorry.'],
  ['basic', 'die Rosen, der Garten, ', 'Die Rosen, der Garten.'],
  ['basic', '水車四點開始', '水車四點開始。'],
  ['basic', 'コーヒー', 'コーヒー。'],
] as const)('%s: "%s"', (level, heard, polished) => {
  expect(polishText(heard, level)).toBe(polished)
})
