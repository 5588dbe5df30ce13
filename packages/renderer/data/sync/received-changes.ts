import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { createListeners } from '#shared/state/listeners'

/**
 * Whether this window hears of every change that is made elsewhere. False from the moment the socket closes until the
 * queries have been marked as stale after its next opening.
 */
export const receivesChanges = createExternalStore(false)

/** Hear that notes have changed elsewhere, or may have while this window heard of nothing. */
export const noteChanges = createListeners()

/** Hear which notes the backend has called deleted: here or elsewhere, for good or into the trash. */
export const noteDeletions = createListeners<[noteIds: readonly string[]]>()
