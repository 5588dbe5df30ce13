export function isWritingInNote(): boolean {
  return (
    document.activeElement?.matches('[data-slot="note-page"] :is([contenteditable="true"], input, textarea)') === true
  )
}
