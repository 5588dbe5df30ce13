export { newDraftNoteTarget as newNoteTarget } from '#renderer/notes/drafts/new-draft-note-target'
