import { isJsonObject } from '#shared/recording-domain/storage/parse-json'
import type { TranscriptSentence, TranslatedSentence } from './note'
import { readJsonList } from './stored-json'

/** Null for an entry without a usable time span. */
export function normalizeTranscriptSentence(raw: unknown, audioId: string, index: number): TranscriptSentence | null {
  if (!isJsonObject(raw)) return null
  const startMs = readMs(raw.start ?? raw.startMs, raw.startSeconds)
  const endMs = readMs(raw.end ?? raw.endMs, raw.endSeconds)
  const startSeconds = readSeconds(raw.startSeconds, startMs)
  const endSeconds = readSeconds(raw.endSeconds, endMs)
  if (![startMs, endMs, startSeconds, endSeconds].every(Number.isFinite) || endSeconds <= startSeconds) return null
  return {
    id: String(raw.id ?? `${audioId}-sentence-${index}`),
    speakerId: typeof raw.speakerId === 'string' ? raw.speakerId : String(raw.speaker ?? 'unknown'),
    text: typeof raw.text === 'string' ? raw.text : '',
    startMs,
    endMs,
    startSeconds,
    endSeconds,
  }
}

export function normalizeTranscriptSentences(raw: readonly unknown[], audioId: string): TranscriptSentence[] {
  return raw.flatMap((entry, index) => normalizeTranscriptSentence(entry, audioId, index) ?? [])
}

/** Reads a stored translation: a list, or its JSON text. */
export function deriveTranslatedSentences(stored: unknown): TranslatedSentence[] {
  return (readJsonList(stored) ?? []).filter(isJsonObject).flatMap((raw) => {
    const sentence = normalizeTranscriptSentence(raw, '', 0)
    if (sentence === null) return []
    const language = typeof raw.language === 'string' ? raw.language : null
    const { startMs, endMs, text } = sentence
    return { startMs, endMs, text, language, ...(typeof raw.isOwn === 'boolean' && { isOwn: raw.isOwn }) }
  })
}

function readMs(ms: unknown, seconds: unknown): number {
  if (typeof ms === 'number') return ms
  return typeof seconds === 'number' ? Math.round(seconds * 1000) : Number.NaN
}

function readSeconds(seconds: unknown, ms: number): number {
  return typeof seconds === 'number' ? seconds : Math.round(ms) / 1000
}
