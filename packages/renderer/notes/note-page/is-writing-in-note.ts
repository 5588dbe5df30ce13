import { isWritingIn } from '#renderer/foundation/browser/page-situation'

/** In its texts or title, in a question about it, or in a marker of its audio. */
export const isWritingInNote = () =>
  isWritingIn('[data-slot="note-page"], [data-slot="note-ai-panel"], [data-audio-workspace] textarea')
