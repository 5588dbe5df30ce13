import * as m from '#renderer/messages/voice-input-history'
import { voiceToastChatUnconfirmed } from '#renderer/messages/voice-input-toasts'
import type { VoiceInputHistoryEntryKind, VoiceInputHistoryOutcome } from '#shared/voice-input-domain/history-entry'
import type { HistoryEntry } from './history-rows'

const REQUEST_KINDS: Partial<Record<VoiceInputHistoryEntryKind, () => string>> = {
  selection_rewrite: m.voiceHistoryKindRewrite,
  ring_ask: m.voiceHistoryByRing,
  unsupported_handoff: m.voiceHistoryKindHandoff,
}

// A successful entry needs no label.
const STATUSES: Partial<Record<VoiceInputHistoryOutcome, () => string>> = {
  not_delivered: m.voiceHistoryNotInserted,
  delivery_unknown: m.voiceHistoryInsertionUnknown,
  selection_read_failed: m.voiceHistorySelectionNotRead,
  generation_failed: m.voiceHistoryNotFinished,
  instruction_too_long: m.voiceHistoryTooLong,
  text_too_long: m.voiceHistoryTooLong,
  submission_failed: m.voiceHistoryNotSent,
  submission_unknown: voiceToastChatUnconfirmed,
}

/** How a request to the AI was made. */
export function entryRequestLabel({ type, entryKind }: HistoryEntry): string | null {
  return (type === 'askAi' && entryKind && REQUEST_KINDS[entryKind]?.()) || null
}

export function entryStatusLabel({ entryKind, outcome }: HistoryEntry): string | null {
  // An answer is there to be read, in a card.
  if (outcome === undefined || (entryKind === 'desktop_assistant' && outcome === 'not_delivered')) return null
  return STATUSES[outcome]?.() ?? null
}

/** What the user would want to have in the clipboard. */
export function entryCopyText({ aiResult, finalText, transcribedText }: HistoryEntry): string {
  return aiResult?.body || finalText || transcribedText
}
