const MEMO_OR_TITLE = '[data-slot="note-page"] :is([contenteditable="true"], input, textarea)'
const MARKER = '[data-audio-workspace] textarea'

export function isWritingInNote(): boolean {
  return document.activeElement?.matches(`${MEMO_OR_TITLE}, ${MARKER}`) === true
}
