import { createExternalStore } from '#renderer/foundation/browser/external-store'

/**
 * Whether this window hears of every change that is made elsewhere. False from the moment the socket closes until the
 * queries have been marked as stale after its next opening.
 */
export const receivesChanges = createExternalStore(false)
