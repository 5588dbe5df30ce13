import { isWritingIn } from '#renderer/foundation/browser/page-situation'

/** In its texts or title, or in a marker of its audio. */
export const isWritingInNote = () => isWritingIn('[data-slot="note-page"], [data-audio-workspace] textarea')
