import { transcriptionPhaseOf } from './attachment-cards'
import type { Note, NoteAudio } from './note'

/** Replaces one audio wherever the note holds it. The key is the audio's id or that of its transcription source. */
export function updateNoteAudio(note: Note, audioKey: string, update: (audio: NoteAudio) => NoteAudio): Note {
  const matches = (audio: NoteAudio | null) => audio?.id === audioKey || audio?.transcriptionSourceId === audioKey
  const found = [...note.audioNotes, ...note.memos.map((memo) => memo.audio)].find(matches)
  if (!found) return note
  const audio = update(found)
  const cards = note.attachments.cards.map((card) =>
    card.kind === 'record' && card.audioId === found.id
      ? { ...card, transcriptionPhase: transcriptionPhaseOf(audio) }
      : card,
  )
  return {
    ...note,
    audioNotes: note.audioNotes.map((entry) => (matches(entry) ? audio : entry)),
    memos: note.memos.map((memo) => (matches(memo.audio) ? { ...memo, audio, state: audio.transcriptionState } : memo)),
    timeline: note.timeline.map((entry) => (matches(entry.audio) ? { ...entry, audio } : entry)),
    attachments: { ...note.attachments, cards },
  }
}
