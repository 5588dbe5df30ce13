import { createListeners } from '#shared/state/listeners'

/** Raised when this page rebuilt a manifest or changed a backup, so that lists of recordings can scan again. */
export const recordingsChanged = createListeners()
