import { expect, test } from 'vitest'
import { unwrapText } from './write-text'

const SOURCE = 'the meeting are at nine'
const TEXT = 'The meeting is at nine.'

test.each([
  { answer: `The sentence needs to be corrected:\n\n"${TEXT}"`, text: TEXT },
  { answer: `Sure! Here is the text:\n\n\`\`\`\n${TEXT}\n\`\`\``, text: TEXT },
  { answer: `Natürlich! Hier ist die Übersetzung:\n\n${TEXT}`, text: TEXT },
  { answer: `はい、承知しました。以下が訳文です：\n\n${TEXT}`, text: TEXT },
  { answer: `Natürlich gilt:\n\n${TEXT}`, text: `Natürlich gilt:\n\n${TEXT}` },
  { answer: `Agenda:\n\n${TEXT}`, text: `Agenda:\n\n${TEXT}` },
  { answer: 'She said:\n\n"At nine."', source: 'she says:\n\n"at nine"', text: 'She said:\n\n"At nine."' },
])('finds the text in $answer', ({ answer, source = SOURCE, text }) => {
  expect(unwrapText(answer, source)).toBe(text)
})
