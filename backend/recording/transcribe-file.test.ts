import { expect, test } from 'vitest'
import { mergeSentences } from './transcribe-file'

const said = (start: number, end: number, text: string) => ({ start, end, text })
const PLAYED = [
  said(700, 7100, 'The carpenter delivers the windows on Friday.'),
  said(15_400, 20_000, 'Good. I call her.'),
  said(24_000, 25_600, 'So you take the minutes?'),
]

test.each([
  { what: 'an echo', heard: said(740, 7200, 'The carpentry delivers the window on Friday.'), isKept: false },
  { what: 'a part of one', heard: said(2900, 7200, 'delivers the windows on Friday'), isKept: false },
  { what: 'a short echo', heard: said(15_500, 20_100, 'Good, I call.'), isKept: false },
  { what: 'a question in between', heard: said(5000, 5800, 'On Friday?'), isKept: true },
  { what: 'an answer that repeats the words', heard: said(7300, 9900, 'The windows on Friday, good.'), isKept: true },
  { what: 'a promise in the words of the question', heard: said(26_000, 27_200, 'I take the minutes.'), isKept: true },
  {
    what: 'an answer right after an echo, in the same words',
    heard: said(2900, 8200, 'delivers the windows on Friday. On Friday.'),
    isKept: true,
  },
  { what: 'the first words said again', heard: said(4400, 6100, 'The carpenter delivers the windows.'), isKept: true },
  {
    what: 'an answer of the same common words',
    heard: said(900, 2500, 'The windows? The carpenter delivers on Friday.'),
    isKept: true,
  },
  {
    what: 'a word of the user within one',
    heard: said(740, 7200, 'The carpenter delivers I know that the windows on Friday.'),
    isKept: true,
  },
  { what: 'something else at the same time', heard: said(700, 7100, 'Can you hear me? Hello?'), isKept: true },
])('a call without headphones: $what, kept: $isKept', ({ heard, isKept }) => {
  const sentences = mergeSentences([
    { untilMs: 0, sentences: [heard, ...PLAYED] },
    { untilMs: 0, sentences: PLAYED },
  ])
  expect(sentences.filter(({ speaker }) => speaker === 0).map(({ text }) => text)).toEqual(isKept ? [heard.text] : [])
  expect(sentences.filter(({ speaker }) => speaker === 1)).toHaveLength(PLAYED.length)
  expect(new Set(sentences.map(({ start }) => start)).size).toBe(sentences.length)
})

test('a call with headphones: the user says the others’ words along with them', () => {
  const heard = said(2900, 7200, 'delivers the windows on Friday')
  const sentences = mergeSentences([
    { untilMs: 0, sentences: [heard] },
    { untilMs: 0, sentences: PLAYED },
  ])
  expect(sentences).toHaveLength(1 + PLAYED.length)
})
