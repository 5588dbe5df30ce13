// The pages that show a note share its lock, in whichever window. Its drafts are sent in the background only without them.
const lockName = (noteId: string) => `tessaloom.note-drafts:${noteId}`

/** Runs the work once no background save of the note is under way, and keeps the next one from starting meanwhile. */
export async function withOpenNote<Result>(noteId: string, work: () => Promise<Result>): Promise<Result> {
  return navigator.locks.request(lockName(noteId), { mode: 'shared' }, work)
}

/** Runs the work unless a page has the note open. */
export async function unlessNoteIsOpen(noteId: string, work: () => Promise<void>): Promise<void> {
  await navigator.locks.request(lockName(noteId), { ifAvailable: true }, (lock) => lock && work())
}
