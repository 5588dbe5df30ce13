import { APP_LOCALES } from '#shared/identity/app-locale'
import type { Decoder } from './decoder'
import type { Decoded, LikelyLanguage } from './hear-stretch'
import { joinTexts } from './join-texts'
import { chineseScriptOf, toModelLanguage } from './model-languages'
import type { RecogniserEvent, RecogniserRequest } from './protocol'
import { createSpeechCutter, FRAME_SAMPLES, join, SAMPLE_RATE, type Stretch } from './speech-cutter'

interface TakeOptions extends Omit<Extract<RecogniserRequest, { type: 'open' }>, 'type'> {
  readonly decoder: Decoder
  isSpeech(frame: Float32Array): boolean
  send(event: RecogniserEvent): void
}

interface Draft {
  readonly stretch: Stretch
  readonly language: string | null
  readonly decoded: Promise<Decoded>
}

/** Short pieces mislead about the language, so it is found once from this much speech, and kept. */
const LANGUAGE_SAMPLES = 10 * SAMPLE_RATE
/** From this much speech the model tells English from any other language. */
const ENGLISH_SAMPLES = 2 * SAMPLE_RATE
/** In less, it sometimes takes a sentence in another language for English, and translates it. */
const CERTAIN_SAMPLES = 4.5 * SAMPLE_RATE
/** The application's own. The model finds rare ones in unclear speech. */
const COMMON_LANGUAGES = new Set(APP_LOCALES.map(toModelLanguage))
/** How much likelier the language is that was just spoken than another. */
const SPOKEN_WEIGHT = 3
/** In a room's echo or with an accent, English sounds like Welsh or Latin to the model. */
const RARE_WEIGHT = 1 / 6
/** The model is hardly ever sure that an English word is one of these, but often that it is Japanese. */
const UNLIKE_ENGLISH = ['fr', 'es', 'pt', 'de']
/** How likely a language must be for a word or two to tell it, or for a sentence between others in another language. */
const CERTAIN_PROBABILITY = 0.85
const MIN_PASSAGE_SAMPLES = 4 * SAMPLE_RATE
const MAX_SAMPLES = 28 * SAMPLE_RATE
const DRAFT_PAUSE_SECONDS = 0.35
const DRAFT_INTERVAL_SAMPLES = 1.5 * SAMPLE_RATE
const PROGRESS_INTERVAL_SAMPLES = 5 * SAMPLE_RATE

type SpokenText = Pick<Stretch, 'startSample' | 'endSample'> & { readonly text: string }

const lengthOf = (stretches: readonly Stretch[]) => stretches.reduce((sum, { samples }) => sum + samples.length, 0)

const SENTENCE_END = /[.!?。！？…]["”»]?$/u

/** A sentence or two each, with their own times. */
function toPassages({ firstSample, startSample, endSample }: Stretch, { text, segments }: Decoded): SpokenText[] {
  const passages: { text: string; startSample: number; endSample: number }[] = []
  let texts: string[] = []
  let start = startSample
  for (const [index, segment] of segments.entries()) {
    texts.push(segment.text)
    const next = segments[index + 1]
    const end = next === undefined ? endSample : firstSample + next.startSample
    if (next !== undefined && (!SENTENCE_END.test(segment.text) || end - start < MIN_PASSAGE_SAMPLES)) continue
    passages.push({ text: joinTexts(texts.filter((each) => each !== '')), startSample: start, endSample: end })
    texts = []
    start = end
  }
  return passages.length > 1 ? passages : [{ text, startSample, endSample }]
}

/** Recognises one take while it arrives. */
export function createTake(options: TakeOptions) {
  const { take, purpose, language: named, isLanguageChosen, spoken, decoder, isSpeech, send } = options
  const cutter = createSpeechCutter(purpose)
  const script = chineseScriptOf(named)
  const namedLanguage = toModelLanguage(named)
  let language = namedLanguage
  /**
   * A dictation mostly names the application's language. Many who have it in English speak another one, and others dictate
   * English now and then. An interview may be announced in one language and held in another. The model would translate
   * what they say.
   */
  const mayChange = purpose === 'dictation' || namedLanguage === null
  /** What a word or two are most likely in. To the model, they sound like any language. */
  const likely = new Set([...spoken, ...(namedLanguage === null ? [] : [namedLanguage])])
  const [lastSpoken] = likely
  const mayWordBeForeign = purpose === 'dictation' && (likely.size > 1 || namedLanguage === 'en')
  /** The one that is spoken besides English. The model takes neighbouring languages for each other. */
  let otherLanguage = [...likely].find((each) => each !== 'en') ?? null
  let isOtherCertain = namedLanguage !== null && namedLanguage !== 'en'
  let isEnglishSpoken = namedLanguage !== null
  let certainLanguage: string | null = null
  /** Complete stretches that wait until the language is certain. */
  let unsettled: Stretch[] = []
  let isSettling = false
  /** Passages get their final text in order. */
  let finals = Promise.resolve()
  let draft: Draft | null = null
  let reportedSample = 0
  let rest = new Float32Array(0)
  let isCancelled = false

  function settleOn(found: string | null, sampleCount: number): void {
    language = found
    if (sampleCount >= CERTAIN_SAMPLES) certainLanguage = found
    if (found === 'en') isEnglishSpoken ||= sampleCount >= CERTAIN_SAMPLES
    else if (sampleCount >= LANGUAGE_SAMPLES && !isOtherCertain) {
      otherLanguage = found
      isOtherCertain = true
    }
  }

  const isCertain = ({ languages }: Decoded, found: string) =>
    languages.some(({ lang, prob }) => lang === found && prob >= CERTAIN_PROBABILITY)

  function findLanguage({ language: found, languages }: Decoded): string | null {
    function weigh({ lang, prob }: LikelyLanguage): number {
      const isCommon = COMMON_LANGUAGES.has(lang) || likely.has(lang)
      const isLately = certainLanguage === null ? spoken.includes(lang) : lang === certainLanguage
      return prob * (isCommon ? 1 : RARE_WEIGHT) * (isLately ? SPOKEN_WEIGHT : 1)
    }
    const [likeliest] = languages.toSorted((a, b) => weigh(b) - weigh(a))
    return toModelLanguage(likeliest?.lang ?? found)
  }

  /** A word or two of somebody who has the application in English: in what they speak, unless another language is certain. */
  function findWordLanguage({ languages }: Decoded): string {
    const probabilityOf = (name: string) => languages.find(({ lang }) => lang === name)?.prob ?? 0
    const weigh = (name: string) => probabilityOf(name) * (name === lastSpoken ? SPOKEN_WEIGHT : 1)
    const [likeliest = 'en'] = [...likely].toSorted((a, b) => weigh(b) - weigh(a))
    if (probabilityOf(likeliest) >= CERTAIN_PROBABILITY) settleOn(likeliest, CERTAIN_SAMPLES)
    return UNLIKE_ENGLISH.find((each) => probabilityOf(each) >= CERTAIN_PROBABILITY) ?? likeliest
  }

  /** Whether this is spoken, which the model found in so much speech. */
  function isSpoken(found: string, sampleCount: number): boolean {
    if (likely.has(found)) return true
    if (sampleCount < ENGLISH_SAMPLES) return false
    const isLong = sampleCount >= CERTAIN_SAMPLES
    if (found === language || (isLong && purpose === 'dictation' && COMMON_LANGUAGES.has(found))) return true
    return found === 'en' ? isEnglishSpoken || isLong : !isOtherCertain || found === otherLanguage
  }

  async function decode(samples: Float32Array): Promise<Decoded> {
    const request = { samples, script, purpose }
    if (isLanguageChosen && namedLanguage !== null && samples.length < CERTAIN_SAMPLES) {
      return decoder.decode({ ...request, language: certainLanguage ?? namedLanguage })
    }
    const isWord = samples.length < ENGLISH_SAMPLES
    const isUncertain = mayWordBeForeign && certainLanguage === null
    if (!mayChange || (language !== null && isWord && !isUncertain)) return decoder.decode({ ...request, language })
    const decoded = await decoder.decode({ ...request, language: null })

    async function decodeIn(chosen: string | null): Promise<Decoded> {
      const isFound = chosen === toModelLanguage(decoded.language)
      const again = isFound ? decoded : await decoder.decode({ ...request, language: chosen })
      if (again.text !== '' || decoded.text === '') return again
      // In a language that is not spoken, the model may hear "[Music]" instead of words.
      const next = chosen === namedLanguage ? [...likely].find((each) => each !== chosen) : namedLanguage
      return next ? decoder.decode({ ...request, language: next }) : again
    }

    if (isWord && namedLanguage === 'en') return decodeIn(findWordLanguage(decoded))
    const found = findLanguage(decoded)
    if (language !== null) {
      if (found !== null && isSpoken(found, samples.length)) {
        if (!isWord) settleOn(found, samples.length)
      } else if (found === null || isWord || !COMMON_LANGUAGES.has(found) || !isCertain(decoded, found)) {
        return decodeIn(language === 'en' ? (otherLanguage ?? 'en') : language)
      }
    }
    return decodeIn(found)
  }

  function report({ startSample, endSample, text }: SpokenText, state: 'partial' | 'final'): void {
    if (!isCancelled) send({ type: 'passage', take, state, text, startSample, endSample })
  }

  function reportProgress(untilSample: number): void {
    reportedSample = untilSample
    if (!isCancelled) send({ type: 'progress', take, untilSample, language: certainLanguage })
  }

  function inOrder(work: () => Promise<void>): void {
    finals = finals.then(() => (isCancelled ? undefined : work()))
  }

  /** Recognises what has been said so far: a live caption, or the text of somebody who is about to let go of the key. */
  function makeDraft(): void {
    const stretch = cutter.copy()
    if (stretch === null) return
    const decoded = decode(stretch.samples)
    draft = { stretch, language, decoded }
    void decoded.then(({ text }) => {
      if (purpose === 'captions' && draft?.stretch === stretch) report({ ...stretch, text }, 'partial')
    })
  }

  function isDraftDue(): boolean {
    const span = cutter.span()
    if (purpose === 'recording' || span === null || !decoder.isFreeFor(purpose)) return false
    const newSamples = span.endSample - Math.max(span.startSample, draft?.stretch.endSample ?? 0)
    // A guess at the language from one or two words is mostly wrong.
    if (purpose === 'captions') return newSamples >= DRAFT_INTERVAL_SAMPLES * (language === null ? 2 : 1)
    return newSamples > 0 && cutter.silentSeconds() >= DRAFT_PAUSE_SECONDS
  }

  async function finish(stretch: Stretch, decoded: Promise<Decoded>): Promise<void> {
    for (const passage of toPassages(stretch, await decoded)) report(passage, 'final')
    reportProgress(stretch.firstSample + stretch.samples.length)
  }

  function complete(stretch: Stretch): void {
    const isKnown = draft !== null && draft.language !== null && draft.stretch.endSample === stretch.endSample
    const known = isKnown ? draft?.decoded : undefined
    draft = null
    if (language !== null || isSettling) {
      inOrder(() => finish(stretch, known ?? decode(stretch.samples)))
      return
    }
    unsettled.push(stretch)
    if (lengthOf(unsettled) >= LANGUAGE_SAMPLES) settleLanguage()
    else if (purpose === 'captions') {
      void decode(stretch.samples).then(
        ({ text }) => unsettled.includes(stretch) && report({ ...stretch, text }, 'partial'),
      )
    }
  }

  function settleLanguage(): void {
    const stretches = unsettled
    unsettled = []
    isSettling = true
    inOrder(async () => {
      const joined = join(stretches.map(({ samples }) => samples)).subarray(0, MAX_SAMPLES)
      const decoded = await decode(joined)
      settleOn(toModelLanguage(decoded.language), joined.length)
      for (const stretch of stretches) {
        await finish(stretch, stretches.length === 1 ? Promise.resolve(decoded) : decode(stretch.samples))
      }
    })
  }

  function hearFrame(frame: Float32Array): void {
    const stretch = cutter.hear(frame, isSpeech(frame))
    if (stretch !== null) complete(stretch)
    else if (isDraftDue()) makeDraft()
    const untilSample = cutter.firstSample()
    const isSilent = cutter.span() === null && unsettled.length === 0
    if (isSilent && untilSample - reportedSample >= PROGRESS_INTERVAL_SAMPLES) {
      reportedSample = untilSample
      inOrder(async () => reportProgress(untilSample))
    }
  }

  return {
    hear(pcm: Uint8Array): void {
      const view = new DataView(pcm.buffer, pcm.byteOffset, pcm.byteLength)
      const samples = new Float32Array(rest.length + pcm.byteLength / 2)
      samples.set(rest)
      for (let at = 0; at < pcm.byteLength / 2; at += 1) samples[rest.length + at] = view.getInt16(2 * at, true) / 32768
      let start = 0
      for (; start + FRAME_SAMPLES <= samples.length; start += FRAME_SAMPLES) {
        hearFrame(samples.slice(start, start + FRAME_SAMPLES))
      }
      rest = samples.slice(start)
    },

    end(): void {
      const lastFrame = new Float32Array(FRAME_SAMPLES)
      lastFrame.set(rest)
      hearFrame(lastFrame)
      const stretch = cutter.end()
      if (stretch !== null) complete(stretch)
      if (unsettled.length > 0) settleLanguage()
      inOrder(async () => send({ type: 'end', take }))
    },

    cancel(): void {
      isCancelled = true
    },
  }
}
