export type NoteBodyCapsule = { readonly present: false } | { readonly present: true; readonly bottomInset: string }

/** The room that a note's body keeps free at its bottom for a capsule floating over it. */
export function noteBodyCapsuleInset(isPresent: boolean): NoteBodyCapsule {
  return isPresent ? { present: true, bottomInset: '113px' } : { present: false }
}
