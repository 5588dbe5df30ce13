import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import type { Note } from './model/note'
import { parseNoteDate } from './note-date'

/** How long a page waits for a recording to appear in its note, or for its transcript. */
export const NOTE_POLLING_BUDGET_MS = 10 * 60_000

const SLOW_POLL_MS = 30_000

/** The pause before the next read after waiting that long; null once the budget is used up. */
export function notePollingSchedule(elapsedMs: number): number | null {
  if (elapsedMs < 30_000) return 1000
  if (elapsedMs < 3 * 60_000) return 3000
  return elapsedMs < NOTE_POLLING_BUDGET_MS ? 10_000 : null
}

/** A note is polled while it is being transcribed, and while a recent recording may still be about to start. */
export function noteRefetchInterval(note: Note | undefined, nowMs: number): number | false {
  if (note === undefined) return false
  const states = [note.meta.state, ...note.audioNotes.map((audio) => audio.transcriptionState)]
  const changedAt = parseNoteDate(note.meta.updateTime) ?? parseNoteDate(note.meta.createTime)
  const scheduled = changedAt === undefined ? null : notePollingSchedule(nowMs - changedAt.getTime())
  if (states.includes(TRANSCRIPTION_STATE.transcribing)) return scheduled ?? SLOW_POLL_MS
  const isPending = note.audioNotes.length > 0 && states.includes(TRANSCRIPTION_STATE.pending)
  return isPending && scheduled !== null ? scheduled : false
}
