import { expect, test } from 'vitest'
import type { DecodingRequest } from './decoder'
import type { Purpose } from './protocol'
import { FRAME_SAMPLES, SAMPLE_RATE } from './speech-cutter'
import { createTake } from './take'

interface Case {
  readonly spoken: string
  readonly named: string | null
  readonly isLanguageChosen?: boolean
  readonly lately?: readonly string[]
  readonly purpose: Purpose
  readonly seconds: number
  /** In which the model hears no words. */
  readonly wordless?: string
}

/** How sure the model is of what it takes unclear English for. */
const UNCLEAR: Record<string, number> = { cy: 0.7, zh: 0.4 }

/** The languages in which the model is asked, before and after a pause; null lets it choose the one that is spoken. */
async function askedLanguages(speech: Case) {
  const { spoken, named, isLanguageChosen = false, lately = [], purpose, seconds, wordless } = speech
  const asked: (string | null)[] = []
  const heard = spoken.split(', then ')
  async function decode({ language }: DecodingRequest) {
    asked.push(language)
    const found = heard[asked.length - 1] ?? spoken
    const languages = [
      { lang: found, prob: UNCLEAR[found] ?? 0.9 },
      { lang: 'en', prob: found in UNCLEAR ? 0.2 : 0.05 },
    ]
    return { text: language === wordless ? '' : 'So.', language: language ?? found, languages, segments: [] }
  }
  let second = 0
  await new Promise<void>((resolve) => {
    const take = createTake({
      take: 1,
      purpose,
      language: named,
      isLanguageChosen,
      spoken: lately,
      decoder: { decode, isFreeFor: () => false },
      isSpeech() {
        second += FRAME_SAMPLES / SAMPLE_RATE
        return second < 12 || second > 14
      },
      send: ({ type }) => type === 'end' && resolve(),
    })
    take.hear(new Uint8Array(2 * (seconds * SAMPLE_RATE + FRAME_SAMPLES)))
    take.end()
  })
  return asked
}

test.each([
  { spoken: 'fr', named: 'en', purpose: 'dictation', seconds: 3, asked: [null] },
  { spoken: 'en', named: 'de', purpose: 'dictation', seconds: 3, asked: [null] },
  { spoken: 'de', named: 'de', purpose: 'dictation', seconds: 3, asked: [null] },
  // A short piece is easily taken for a neighbouring language, but not for English.
  { spoken: 'nl', named: 'de', purpose: 'dictation', seconds: 3, asked: [null, 'de'] },
  { spoken: 'fr', named: 'de', purpose: 'dictation', seconds: 6, asked: [null] },
  // A word or two is taken for a language that the person is known to speak, or for one that English never sounds like.
  { spoken: 'de', named: 'en', purpose: 'dictation', seconds: 1, asked: [null] },
  { spoken: 'ja', named: 'en', purpose: 'dictation', seconds: 1, asked: [null, 'en'] },
  { spoken: 'fr', named: 'de', purpose: 'dictation', seconds: 1, asked: ['de'] },
  { spoken: 'fr', named: 'de', lately: ['fr'], purpose: 'dictation', seconds: 1, asked: [null] },
  { spoken: 'en', named: 'en', lately: ['de'], purpose: 'dictation', seconds: 1, asked: [null] },
  { spoken: 'ja', named: 'en', lately: ['de', 'en'], purpose: 'dictation', seconds: 1, asked: [null, 'en'] },
  // After English alone, "Merci." would otherwise be translated.
  { spoken: 'fr', named: 'en', lately: ['en'], purpose: 'dictation', seconds: 1, asked: [null] },
  {
    spoken: 'ja',
    named: 'en',
    lately: ['de'],
    wordless: 'en',
    purpose: 'dictation',
    seconds: 1,
    asked: [null, 'en', 'de'],
  },
  // An unclear sentence is in what was spoken lately.
  { spoken: 'zh', named: 'en', lately: ['en'], purpose: 'dictation', seconds: 3, asked: [null, 'en'] },
  // Spanish that somebody has chosen is written, also where it sounds like English. A long text may be in another language.
  { spoken: 'en', named: 'es', isLanguageChosen: true, purpose: 'dictation', seconds: 3, asked: ['es'] },
  { spoken: 'en', named: 'es', isLanguageChosen: true, purpose: 'dictation', seconds: 6, asked: [null] },
  // Here somebody has chosen it.
  { spoken: 'fr', named: 'en', purpose: 'recording', seconds: 3, asked: ['en'] },
  // Whoever announces an interview may speak another language than those who are in it.
  { spoken: 'en, then fr', named: null, purpose: 'recording', seconds: 30, asked: [null, null] },
  // From the other end of a room, English sounds like Welsh to the model.
  { spoken: 'en, then cy', named: null, purpose: 'recording', seconds: 30, asked: [null, null, 'en'] },
  { spoken: 'cy', named: null, purpose: 'recording', seconds: 11, asked: [null, 'en'] },
  { spoken: 'it', named: null, purpose: 'recording', seconds: 11, asked: [null] },
  // A short answer may only sound like another language. Of its own, the model is nearly sure.
  { spoken: 'fr, then zh', named: null, purpose: 'recording', seconds: 17, asked: [null, null, 'fr'] },
  { spoken: 'fr, then en', named: null, purpose: 'recording', seconds: 17, asked: [null, null] },
  { spoken: 'fr, then en', named: null, purpose: 'recording', seconds: 30, asked: [null, null] },
] as const)('$spoken in a $purpose that names $named', async ({ asked, ...speech }) => {
  expect(await askedLanguages(speech)).toEqual(asked)
})
