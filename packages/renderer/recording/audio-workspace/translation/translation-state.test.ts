/*
 * Plays sequences of actions through the reducer and checks the label a user would read at the
 * end. It also checks which stored translations count as unfinished. The transcript comes from a
 * shared fixture with two sentences to translate, hence the "of 2" in the labels.
 */
import { expect, test } from 'vitest'
import { createAudio, SENTENCES } from '../audio.fixture'
import {
  describeTranslationStatus,
  findUnfinishedTranslation,
  type MemoTranslationAction,
  reduceMemoTranslation,
  startMemoTranslation,
} from './translation-state'

const audio = createAudio()
const complete: MemoTranslationAction = { type: 'complete', result: { total: 2, translated: 2 }, audio }
/**
 * `serverStarted` decides whether a refusal leads to a check of the note or straight to a failure.
 */
const fail = (reason: 'http' | 'transport' | 'rejected', serverStarted: boolean): MemoTranslationAction => ({
  type: 'fail',
  reason,
  serverStarted,
})
/**
 * Stands for reading the note after the run, with the first `count` sentences stored as translated
 * into `language`.
 */
const read = (count: number, language = 'de'): MemoTranslationAction => ({
  type: 'settle',
  audio: createAudio({ translatedSentences: SENTENCES.slice(0, count).map((sentence) => ({ ...sentence, language })) }),
})

// The actions run in order on a fresh run into 'de'. With read(2, 'fr') both stored sentences are
// in another language, so 0 of 2 count and the run has failed despite `complete`.
test.each<[string, MemoTranslationAction[]]>([
  [
    'Translating… 1 of 2',
    [{ type: 'receive', event: { type: 'batch', data: { total: 2, translated: 1, sentences: [] } } }],
  ],
  ['Checking the translation…', [fail('rejected', true)]],
  ['Translation failed · Retry', [fail('http', false)]],
  ['Translation interrupted · Retry', [fail('transport', true)]],
  ['Failed after 1 of 2 · Translate the rest', [fail('rejected', true), read(1)]],
  ['Translated 1 of 2 · Translate the rest', [complete, read(1)]],
  ['Translation failed · Retry', [complete, read(2, 'fr')]],
  ['Translation not confirmed · Retry', [complete, { type: 'settle', audio: null }]],
  ['idle', [complete, read(2)]],
])('shows "%s"', (expected, actions) => {
  const view = describeTranslationStatus(actions.reduce(reduceMemoTranslation, startMemoTranslation(audio, 'de')))
  expect(view.kind === 'idle' ? view.kind : view.label).toBe(expected)
})

// An empty text counts as done unless `isOwn` is false: the second lookup stays at 1 of 2, while
// the third reaches 2 of 2 and offers nothing.
test('offers the rest of a stored translation, but not for a sentence that the user emptied', () => {
  const [first, second] = SENTENCES.map((sentence) => ({ ...sentence, language: 'de' }))
  const find = (translatedSentences: unknown[]) => findUnfinishedTranslation(createAudio({ translatedSentences }))
  const partial = { status: 'partial', language: 'de', translated: 1, total: 2 }
  expect(find([first])).toMatchObject(partial)
  expect(find([first, { ...second, text: '', isOwn: false }])).toMatchObject(partial)
  expect(find([first, { ...second, text: '' }])).toBeUndefined()
})
