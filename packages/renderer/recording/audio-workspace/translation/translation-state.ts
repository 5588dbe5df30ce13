/*
 * Holds the life of one translation run as a pure state machine, with no requests or React in it.
 * A run starts as running, collects batches, and usually passes through confirming, where the note
 * is read again and the stored sentences decide between done, partial and failed. What the stream
 * claimed is thus provisional, and the counts after a settle come from the note. The same counting
 * finds translations left unfinished earlier, and describeTranslationStatus turns a state into the
 * text of the status line.
 */
import type { NoteAudio, TranslatedSentence } from '#renderer/data/notes/model/note'
import * as m from '#renderer/messages/audio-workspace'
import { uiRetry } from '#renderer/messages/ui'
import { assertNever } from '#shared/state/assert-never'
import { spanKey } from '../transcript/stored-sentences'
import { isSameLanguage, type MemoTranslationEvent, type TranslationFailureReason } from './request-memo-translation'

type Transcript = Pick<NoteAudio, 'sentences' | 'translatedSentences'>

export interface MemoTranslationState {
  readonly language: string
  readonly status: 'running' | 'confirming' | 'done' | 'partial' | 'failed' | 'interrupted' | 'unconfirmed'
  readonly total: number
  readonly translated: number
  /** Those stored before the run, and those received since. */
  readonly sentences: readonly TranslatedSentence[]
  /** What the stream said about the result, which a read of the note then checks. */
  readonly completion?: 'complete' | 'partial' | 'failed'
}

export type MemoTranslationAction =
  | { readonly type: 'receive'; readonly event: MemoTranslationEvent }
  | { readonly type: 'complete'; readonly result: { total: number; translated: number }; readonly audio: Transcript }
  | { readonly type: 'fail'; readonly reason: TranslationFailureReason; readonly serverStarted: boolean }
  /** The audio as read after the run; null when it could not be read. */
  | { readonly type: 'settle'; readonly audio: Transcript | null }

export type TranslationStatusView =
  | { readonly kind: 'idle' }
  | { readonly kind: 'running'; readonly label: string; readonly translated: number; readonly total: number }
  | { readonly kind: 'confirming' | 'unconfirmed' | 'interrupted' | 'failed' | 'partial'; readonly label: string }

/**
 * The 'failed' and 'partial' values double as a `completion` when the note still has to be
 * checked.
 */
const FAILURE_STATUS = { http: 'failed', rejected: 'failed', incomplete: 'partial', transport: 'interrupted' } as const

/**
 * Sentences in another language are left out, so a stored French translation contributes nothing
 * to a German run.
 */
function translationsIn({ translatedSentences }: Transcript, language: string): TranslatedSentence[] {
  return translatedSentences.filter((sentence) => isSameLanguage(sentence.language, language))
}

/** Blank sentences need no translation, and one that the user emptied is done. */
function countTranslated({ sentences }: Transcript, translations: readonly TranslatedSentence[]) {
  const spoken = sentences.filter(({ text }) => text.trim() !== '')
  // `isOwn` must be exactly false to rule a sentence out; a missing flag counts as done. Matching
  // goes by span, so a translation whose span no longer fits a sentence is not counted.
  const done = new Set(translations.filter(({ isOwn }) => isOwn !== false).map(spanKey))
  // With three sentences, one of them blank, and one translation, this gives 1 of 2.
  return { total: spoken.length, translated: spoken.filter((sentence) => done.has(spanKey(sentence))).length }
}

export function startMemoTranslation(audio: Transcript, language: string): MemoTranslationState {
  const sentences = translationsIn(audio, language)
  return { language, status: 'running', sentences, ...countTranslated(audio, sentences) }
}

/** A stored translation that an earlier visit left unfinished, or that lacks a sentence that was corrected since. */
export function findUnfinishedTranslation(audio: Transcript): MemoTranslationState | undefined {
  // The first stored sentence speaks for the whole translation, which is kept in one language at a
  // time.
  const language = audio.translatedSentences[0]?.language
  if (!language) return undefined
  const state = startMemoTranslation(audio, language)
  return state.translated < state.total ? { ...state, status: 'partial' } : undefined
}

/**
 * The counts are the server's and replace those computed at the start.
 */
function receive(state: MemoTranslationState, { type, data }: MemoTranslationEvent): MemoTranslationState {
  const next: MemoTranslationState = { ...state, status: 'running', total: data.total, translated: data.translated }
  if (type === 'started') return next
  const batch = data.sentences.map(({ start, end, text }) => ({
    startMs: start,
    endMs: end,
    text,
    language: state.language,
  }))
  // Later entries win, so a received sentence replaces the stored one with the same span and keeps
  // its place in the order. A batch that arrives twice adds nothing.
  const bySpan = new Map([...state.sentences, ...batch].map((sentence) => [spanKey(sentence), sentence]))
  return { ...next, sentences: [...bySpan.values()] }
}

function settle(state: MemoTranslationState, audio: Transcript): MemoTranslationState {
  const sentences = translationsIn(audio, state.language)
  const counts = countTranslated(audio, sentences)
  // Used only when the counts differ. 1 of 2 is partial after a completed stream but failed after
  // a refused one, and 0 of 2 is failed either way. A transcript without spoken text has 0 of 0
  // and is done.
  const shortfall = state.completion === 'failed' || counts.translated === 0 ? 'failed' : 'partial'
  return { ...state, ...counts, sentences, status: counts.translated === counts.total ? 'done' : shortfall }
}

export function reduceMemoTranslation(
  state: MemoTranslationState,
  action: MemoTranslationAction,
): MemoTranslationState {
  switch (action.type) {
    case 'receive':
      return receive(state, action.event)
    case 'complete': {
      const { total, translated } = action.result
      // Compares the sentences in hand with the transcript instead of relying on the result's own
      // figures, which are kept for display.
      const received = countTranslated(action.audio, state.sentences)
      const completion = received.translated === received.total ? 'complete' : 'partial'
      return { ...state, total, translated, status: 'confirming', completion }
    }
    case 'fail': {
      const status = FAILURE_STATUS[action.reason]
      // A refusal after the server had started may have left sentences in the note, so it is
      // checked first. Before the start there is nothing to look for. An interrupted run is not
      // checked at all and keeps the sentences it received.
      const mayHaveStored = status === 'partial' || (status === 'failed' && action.serverStarted)
      return mayHaveStored ? { ...state, status: 'confirming', completion: status } : { ...state, status }
    }
    case 'settle':
      // An unreadable note says nothing about the translation, so sentences and completion stay
      // for another attempt at confirming.
      return action.audio === null ? { ...state, status: 'unconfirmed' } : settle(state, action.audio)
    default:
      // Makes a new action type a compile error until it is handled here.
      return assertNever(action)
  }
}

export function describeTranslationStatus(state: MemoTranslationState | undefined): TranslationStatusView {
  if (state === undefined || state.status === 'done') return { kind: 'idle' }
  const { status: kind, translated, total } = state
  if (kind === 'running') return { kind, label: m.translationProgress(state), translated, total }
  // A failure with some sentences translated offers to go on with the rest, and one with none
  // offers a plain retry: "Failed after 1 of 2" against "Translation failed".
  const phrases = {
    confirming: [m.translationConfirming()],
    unconfirmed: [m.translationUnconfirmed(), uiRetry()],
    interrupted: [m.translationInterrupted(), uiRetry()],
    failed:
      translated > 0 ? [m.translationFailedAfter(state), m.translationContinue()] : [m.translationFailed(), uiRetry()],
    partial: [m.translationPartial(state), m.translationContinue()],
  }
  return { kind, label: phrases[kind].join(' · ') }
}
