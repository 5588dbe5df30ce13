import type { VoiceInputHistoryOutcome } from '#shared/voice-input-domain/history-entry'
import type { HistoryEntry } from './history-rows'

/** A history entry reduced to the text that came of it. */
export interface VoiceHistoryItem {
  readonly id: string
  readonly timestamp: number
  readonly kind: 'dictation' | 'rewrite' | 'assistant'
  readonly text: string
  /** The selected text that was rewritten. */
  readonly original?: string
  readonly instruction?: string
  readonly statusKind?: VoiceInputHistoryOutcome
  readonly persisted: boolean
}

const hasText = (text: string | undefined): text is string => text !== undefined && text.trim() !== ''

/** Returns null for an entry that has no result to show. */
export function projectVoiceHistoryItem(entry: HistoryEntry): VoiceHistoryItem | null {
  const { id, timestamp, persisted, trigger, entryKind, outcome, selectedText, transcribedText } = entry
  const base = { id, timestamp, persisted, statusKind: outcome }
  const text = entry.finalText ?? transcribedText
  if (entry.type === 'transcription') return hasText(text) ? { ...base, kind: 'dictation', text } : null

  // Blanks that the user selected for a rewrite are a selection all the same.
  const original =
    hasText(selectedText) || (entryKind === 'selection_rewrite' && selectedText) ? selectedText : undefined
  if (outcome === undefined) {
    if (trigger === undefined && entryKind === undefined && original === undefined) return null
    if (entryKind === 'ring_ask' || entryKind === 'unsupported_handoff') return null
  }
  const kind = original === undefined ? 'assistant' : 'rewrite'
  const answer = entry.aiResult?.body
  if (hasText(answer)) {
    const instruction = kind === 'assistant' && hasText(transcribedText) ? transcribedText : undefined
    return { ...base, kind, text: answer, original, instruction }
  }
  return outcome !== undefined && hasText(text) ? { ...base, kind, text, original } : null
}
