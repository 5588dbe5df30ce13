import type { OfflineResult } from 'sherpa-onnx-node'
import { splitWords } from '../words'
import { joinTexts } from './join-texts'
import { type ChineseScript, toModelLanguage } from './model-languages'
import { findQuietestSample, SAMPLE_RATE } from './speech-cutter'
import { isStuck, tidyText } from './tidy-text'

export interface SpokenStretch {
  readonly samples: Float32Array
  /** As the model names it; null to find it out. */
  readonly language: string | null
  readonly script: ChineseScript
}

export interface LikelyLanguage {
  readonly lang: string
  readonly prob: number
}

export interface Decoded {
  readonly text: string
  readonly language: string
  /** What else it may be. Empty where a language was named. */
  readonly languages: readonly LikelyLanguage[]
  /** The text in parts, with their times from the first sample. */
  readonly segments: readonly { readonly text: string; readonly startSample: number }[]
}

/** Asks the model once. */
type Listen = (samples: Float32Array, language: string | null) => Promise<OfflineResult>

const MIN_DIVIDED_SAMPLES = SAMPLE_RATE
/** Nobody speaks faster. What has more words is a repetition of the model. */
const MAX_WORDS_PER_SECOND = 8
/** The model rounds its last time. After less than this, it has heard everything, unless it ended within a sentence. */
const MIN_REST_SAMPLES = 1.5 * SAMPLE_RATE
const MIN_REST_SAMPLES_IN_SENTENCE = SAMPLE_RATE
const LAST_WORD_IN_SENTENCE = /\p{L}+$/u
const MIN_HEARD_SAMPLES = 0.5 * SAMPLE_RATE
const NEAR_SAMPLES = 0.3 * SAMPLE_RATE

const isTooFast = (text: string, seconds: number) =>
  splitWords(text).length > MAX_WORDS_PER_SECOND * Math.max(1, seconds)

function isRepetition({ text, segment_texts = [], segment_durations = [] }: OfflineResult, seconds: number): boolean {
  if (isStuck(text) || isTooFast(text, seconds)) return true
  return segment_texts.some((segment, index) => isTooFast(segment, segment_durations[index] ?? seconds))
}

/** Everything that is said in a stretch, also where the model gets stuck or ends too early. */
export async function hearStretch(listen: Listen, spoken: SpokenStretch): Promise<Decoded> {
  const { samples, script } = spoken
  const heard = await listen(samples, spoken.language)
  // From less speech the model may find another language.
  const language = spoken.language ?? toModelLanguage(heard.lang)
  const languages = heard.lang_probs ?? []
  const hearPart = (from: number, to?: number) =>
    hearStretch(listen, { samples: samples.subarray(from, to), language, script })

  if (isRepetition(heard, samples.length / SAMPLE_RATE) && samples.length >= MIN_DIVIDED_SAMPLES) {
    // What makes the model stumble is then in one half only.
    const middle = findQuietestSample(samples, Math.floor(samples.length * 0.3), Math.floor(samples.length * 0.7))
    return { ...joinParts(await hearPart(0, middle), await hearPart(middle), middle), languages }
  }

  const starts = heard.segment_timestamps ?? []
  const segments = (heard.segment_texts ?? []).map((text, index) => ({
    text: tidyText(text, heard.lang, script),
    startSample: Math.round((starts[index] ?? 0) * SAMPLE_RATE),
  }))
  const text = joinTexts(segments.flatMap((segment) => segment.text || []))
  const decoded = { text, language: heard.lang, languages, segments }

  // After a short question the model may take the pause for the end, and leave out the whole answer. In fast speech it may
  // leave out the last words.
  const end = Math.round(((starts.at(-1) ?? 0) + (heard.segment_durations?.at(-1) ?? 0)) * SAMPLE_RATE)
  const minRest = LAST_WORD_IN_SENTENCE.test(decoded.text) ? MIN_REST_SAMPLES_IN_SENTENCE : MIN_REST_SAMPLES
  if (end < MIN_HEARD_SAMPLES || samples.length - end < minRest) return decoded
  const next = findQuietestSample(samples, end - NEAR_SAMPLES, end + NEAR_SAMPLES)
  const rest = await hearPart(next)
  return isRepeated(rest.text, decoded.text) ? decoded : joinParts(decoded, rest, next)
}

/** The model may place its last words too early, and hear them again in the rest. One word alone may have been said twice. */
function isRepeated(text: string, textBefore: string): boolean {
  const words = splitWords(text)
  return words.length > 1 && splitWords(textBefore).slice(-words.length).join(' ') === words.join(' ')
}

/** Two parts may meet within a word, which both then have. Behind a full stop, a capital letter begins another sentence. */
function withoutSharedWord(text: string, textBefore: string): string {
  const [, word = '', stop] = /(\p{L}+)(\.?)$/u.exec(textBefore) ?? []
  const isShared = word !== '' && (stop ? text : text.toLowerCase()).startsWith(`${word.toLowerCase()} `)
  return isShared ? text.slice(word.length + 1) : text
}

function joinParts(first: Decoded, second: Decoded, secondSample: number): Decoded {
  const later = second.segments.map(({ text, startSample }, index) => ({
    text: index === 0 ? withoutSharedWord(text, first.text) : text,
    startSample: startSample + secondSample,
  }))
  const text = joinTexts([first.text, withoutSharedWord(second.text, first.text)].filter((each) => each !== ''))
  return { ...first, text, segments: [...first.segments, ...later] }
}
