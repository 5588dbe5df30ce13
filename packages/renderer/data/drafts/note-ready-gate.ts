import type { DraftGate } from './draft-note-controller'

const openDraftNotes = new Map<string, DraftGate>()

export function registerDraftNote(noteId: string, gate: DraftGate): () => void {
  openDraftNotes.set(noteId, gate)
  return () => {
    if (openDraftNotes.get(noteId) === gate) openDraftNotes.delete(noteId)
  }
}

/** Resolves once the backend has the note, and creates an open draft note for that. For uploads and chats. */
export async function noteReadyGate(noteId: string): Promise<void> {
  await openDraftNotes.get(noteId)?.ensureNoteId()
}
