import { expect, test } from 'vitest'
import { fitTexts } from './fit-texts'

const many = (text: string) => Array.from({ length: 40 }, (_, at) => `${text} ${at}.`).join('\n')

test('what is left of a long text keeps its day, and what was written on the day that is asked for', () => {
  const passages = [
    { text: many('The garden is wet'), heading: '(Monday)' },
    { text: `${many('A call about boats')}\nThe mill costs 900 euros.`, heading: '(Tuesday)' },
    { text: 'Nothing new.', heading: '(Friday)', isWanted: true },
  ]
  const [fitted] = fitTexts([passages], 'What does the mill cost?', 60)
  expect(fitted).toMatchObject({ isWhole: false })
  expect(fitted?.text).toMatch(
    /^\(Monday\)\nThe garden is wet 0\.\n[\s\S]*\n\(Tuesday\)\n[\s\S]*The mill costs 900 euros\.\n/,
  )
  expect(fitted?.text).toMatch(/\n\(Friday\)\nNothing new\.$/)
})

test.each(['The wheel turns at ebb and the miller waits. ', '风车在退潮时转动，磨坊主在等待。'])(
  'something of a long paragraph has a place in little room: %s',
  (sentence) => {
    const [fitted] = fitTexts([[{ text: sentence.repeat(50), heading: '(Monday)' }]], 'What is new?', 60)
    expect(fitted?.text.startsWith(`(Monday)\n${sentence.slice(0, 12)}`)).toBe(true)
  },
)
