import { expect, test } from 'vitest'
import { keepWords } from './keep-words'

const VOCABULARY = ['Ramipril', 'Noa', 'Bill', 'Anna Karenina']

interface Case {
  readonly heard: string
  /** By the model. */
  readonly written: string
  /** What arrives, where that is not the correction as it is. */
  readonly text?: string | null
  readonly isShortened?: boolean
}

test.each<Case>([
  // Signs and capitals.
  { heard: 'dont go its late anna', written: "Don't go, it's late, Anna!" },
  { heard: 'the ice cream is for any one', written: 'The ice-cream is for anyone.' },
  { heard: 'dear anna thank you', written: 'Dear Anna:\n\nThank you.' },
  { heard: 'kommst du morgen ich glaube nicht', written: 'Kommst du morgen? Ich glaube: nicht.' },
  { heard: '我不吃药她说好', written: '我不吃药，她说：“好。”' },
  // Words.
  {
    heard: 'please do not take the pill before lunch',
    written: 'Please do take the pill before lunch.',
    text: 'Please do not take the pill before lunch.',
  },
  {
    heard: 'He met Lanying today, and she was glad.',
    written: 'He met Lan Ying’s sister today, and she was glad.',
    text: 'He met Lanying today, and she was glad.',
  },
  {
    heard: 'we meet hear on friday and bring tea',
    written: 'We meet here on Friday, and bring tea.',
    text: 'We meet hear on Friday, and bring tea.',
  },
  {
    heard: 'nimm die tablette nicht vor dem essen',
    written: 'Nimm die Tablette vor dem Essen.',
    text: 'Nimm die Tablette nicht vor dem Essen.',
  },
  { heard: '我今天不吃药因为我很好', written: '我今天吃药，因为我很好。', text: '我今天不吃药，因为我很好。' },
  { heard: 'when does the mill open on sunday', written: 'The mill opens at nine.', text: null },
  // Numbers and code.
  {
    heard: 'take 2.5 mg at 8:30 on monday',
    written: 'Take 25 mg at 8:30 on Monday.',
    text: 'Take 2.5 mg at 8:30 on Monday.',
  },
  {
    heard: 'it was -5 outside and we froze',
    written: 'It was 5 outside, and we froze.',
    text: 'It was -5 outside, and we froze.',
  },
  {
    heard: 'the code is 2 5 and not more',
    written: 'The code is 25, and not more.',
    text: 'The code is 2 5, and not more.',
  },
  {
    heard: 'run git push --force in main.ts and set user_id to a[0]',
    written: 'Run git push —force in Main. Ts, and set user ID to a[0].',
    text: 'Run git push --force in main.ts, and set user_id to a[0].',
  },
  // Without the marks, an introduction is one more addition.
  {
    heard: 'so write to anna that we meet on friday at their house',
    written: 'Here is the corrected text:\n\n"So write to Anna that we meet on Friday at their house."',
    text: 'so write to Anna that we meet on Friday at their house',
  },
  // The vocabulary.
  { heard: 'he takes rammy pril each day', written: 'He takes Ramipril each day.' },
  { heard: 'she reads anna carenina in bed', written: 'She reads Anna Karenina in bed.' },
  {
    heard: 'please do not pay the bill today',
    written: 'Please do Noa pay the Bill today.',
    text: 'Please do not pay the Bill today.',
  },
  { heard: 'he takes aspirin each day', written: 'He takes Ramipril each day.', text: 'He takes aspirin each day.' },
  // Shortened.
  {
    heard: 'um so we should we should um write to the baker',
    written: 'We should write to the baker.',
    isShortened: true,
  },
  { heard: 'also das ist halt ähm quasi der der Garten', written: 'Das ist der Garten.', isShortened: true },
  {
    heard: 'er kommt um acht und er geht um neun',
    written: 'Er kommt acht und geht um neun.',
    text: 'Er kommt um acht und er geht um neun.',
    isShortened: true,
  },
  {
    heard: 'i like it but not so much you know',
    written: 'I love it, but not much.',
    text: 'I like it, but not much.',
    isShortened: true,
  },
  {
    heard: 'call 5 5 5 and then me',
    written: 'Call 5 and then me.',
    text: 'Call 5 5 5 and then me.',
    isShortened: true,
  },
])('“$heard”, corrected to “$written”', ({ heard, written, text = written, isShortened = false }) => {
  expect(keepWords(heard, written, { isShortened, vocabulary: VOCABULARY })).toBe(text)
})
